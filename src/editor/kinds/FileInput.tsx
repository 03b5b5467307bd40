import type { Ref } from "react";

interface FileInputProps {
  ref: Ref<HTMLInputElement>;
  accept?: string;
  onFile(file: File): void;
}

/** The platform's file chooser; a button opens it with `ref.current.click()`. */
export function FileInput({ ref, accept, onFile }: FileInputProps) {
  return (
    <input
      ref={ref}
      type="file"
      hidden
      accept={accept}
      onChange={(event) => {
        const file = event.target.files?.[0];
        // The same file can be chosen again.
        event.target.value = "";
        if (file) onFile(file);
      }}
    />
  );
}
