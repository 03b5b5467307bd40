import type { ReactNode } from "react";
import type { IconComponent } from "../../ui/Button.tsx";
import { ErrorLine } from "./ErrorLine.tsx";
import "./kinds.css";

interface BlockPromptProps {
  icon: IconComponent;
  title: string;
  hint: string;
  error?: string;
  /** A file is being dragged over it. */
  isTarget?: boolean;
  children: ReactNode;
}

/** What a block shows while it has no content: what it can hold, and the way to give it that. */
export function BlockPrompt({
  icon: Icon,
  title,
  hint,
  error,
  isTarget = false,
  children,
}: BlockPromptProps) {
  return (
    <div className={isTarget ? "block-prompt drop-target" : "block-prompt"}>
      <Icon size={22} />
      <div className="block-prompt-text">
        <p className="block-prompt-title">{title}</p>
        <p className="block-prompt-hint">{hint}</p>
      </div>
      <div className="block-prompt-actions">{children}</div>
      <ErrorLine message={error} />
    </div>
  );
}
