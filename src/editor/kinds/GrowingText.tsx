import type { Ref, TextareaHTMLAttributes } from "react";
import "./kinds.css";

interface GrowingTextProps extends TextareaHTMLAttributes<HTMLTextAreaElement> {
  value: string;
  ref?: Ref<HTMLTextAreaElement>;
}

/** A text field as high as its text: an invisible copy of the text behind it makes the room. */
export function GrowingText({ className, ...field }: GrowingTextProps) {
  return (
    <span className={["growing-text", className].filter(Boolean).join(" ")} data-text={field.value}>
      {/* An empty field begins where the interface does, not at the left. */}
      <textarea dir={field.value ? "auto" : undefined} rows={1} {...field} />
    </span>
  );
}
