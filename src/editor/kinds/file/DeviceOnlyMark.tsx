import { HardDrive } from "lucide-react";

/** Marks a file of a cloud workspace that others cannot open. */
export function DeviceOnlyMark() {
  const text = "Only on the device that added it";
  return (
    <span className="device-only" role="img" aria-label={text} data-tip={text}>
      <HardDrive size={14} />
    </span>
  );
}
