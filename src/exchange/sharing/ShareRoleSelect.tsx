/*
 * Lets a person choose what others may do with a page, or shows a fixed, disabled "Can view" where
 * only reading can be given.
 */
import type { ShareRole } from "../../api/contract/sharing.ts";
import { Select } from "../../ui/fields/Select.tsx";

const shareRoleLabels = {
  view: "Can view",
  comment: "Can comment",
  edit: "Can edit",
} satisfies Record<ShareRole, string>;

/**
 * "view" has to stay the first label: options.slice(0, 1) takes it as the sole choice when
 * isViewOnly is set.
 */
const options = (Object.keys(shareRoleLabels) as ShareRole[]).map((value) => ({
  value,
  label: shareRoleLabels[value],
}));

interface ShareRoleSelectProps {
  value: ShareRole;
  onChange(role: ShareRole): void;
  /** Only reading can be given here. */
  isViewOnly?: boolean;
  label: string;
  disabled?: boolean;
}

export function ShareRoleSelect({
  value,
  onChange,
  isViewOnly = false,
  label,
  disabled,
}: ShareRoleSelectProps) {
  return (
    <Select
      aria-label={label}
      value={isViewOnly ? "view" : value}
      options={isViewOnly ? options.slice(0, 1) : options}
      disabled={isViewOnly || disabled}
      onChange={onChange}
    />
  );
}
