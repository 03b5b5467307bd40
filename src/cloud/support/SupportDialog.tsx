import { useState } from "react";
import { SupportChatDialog } from "./SupportChatDialog.tsx";
import { SupportFormDialog, type SupportKind } from "./SupportFormDialog.tsx";

export interface SupportDialogProps {
  kind: SupportKind;
  /** A picture of the window as a data URL, sent only when the person agrees. */
  screenshot?: string | null;
  onClose(): void;
}

/** Reaches the people behind the product: by a chat first, or by a form. */
export function SupportDialog({ kind, screenshot = null, onClose }: SupportDialogProps) {
  const [draft, setDraft] = useState(kind === "support" ? null : "");
  if (draft === null) return <SupportChatDialog onForm={setDraft} onClose={onClose} />;
  return <SupportFormDialog kind={kind} screenshot={screenshot} draft={draft} onClose={onClose} />;
}
