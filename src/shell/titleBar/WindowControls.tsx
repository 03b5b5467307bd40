import { Maximize2, Minimize2, Minus, X } from "lucide-react";
import { useEffect, useState } from "react";
import { desktop } from "../../platform/shell.ts";
import { IconButton } from "../../ui/IconButton.tsx";

/** The desktop shell's windows have no frame of their own. */
export function WindowControls() {
  const controls = desktop()?.window;
  const [isMaximized, setMaximized] = useState(false);
  useEffect(() => controls?.onMaximized?.(setMaximized), [controls]);
  if (!controls) return null;
  return (
    <div className="window-controls">
      <IconButton icon={Minus} label="Minimize" onClick={() => controls.minimize?.()} />
      <IconButton
        icon={isMaximized ? Minimize2 : Maximize2}
        label="Maximize"
        size={14}
        onClick={() => controls.toggleMaximize?.()}
      />
      <IconButton icon={X} label="Close" onClick={() => controls.close?.()} />
    </div>
  );
}
