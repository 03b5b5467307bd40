import { Check } from "lucide-react";
import type { IconComponent } from "../../ui/Button.tsx";
import { Spinner } from "../../ui/Spinner.tsx";

interface SettingsActionProps {
  icon: IconComponent;
  label: string;
  hint: string;
  /** The hint is an address. */
  isAddress?: boolean;
  disabled?: boolean;
  /** It runs now, or has just ended. */
  state?: "running" | "done";
  onRun(): void;
}

/** A row of the settings that does something when it is pressed. */
export function SettingsAction(props: SettingsActionProps) {
  const { icon: Icon, label, hint, isAddress = false, disabled, state, onRun } = props;
  return (
    <button
      type="button"
      className="settings-action"
      disabled={disabled}
      aria-busy={state === "running" || undefined}
      onClick={onRun}
    >
      <Icon size={18} />
      <span>
        <span className="field-label">{label}</span>
        <span className="field-hint" translate={isAddress ? "no" : undefined}>
          {hint}
        </span>
      </span>
      {state === "running" && <Spinner />}
      {state === "done" && <Check size={18} aria-label="Done" />}
    </button>
  );
}
