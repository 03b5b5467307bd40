import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { GrowingText } from "./GrowingText.tsx";

interface CaptionFieldProps {
  placeholder: string;
  value: string;
  onChange(value: string): void;
  onBlur?(): void;
}

/** The line of text below a picture or embed. */
export function CaptionField({ onChange, ...field }: CaptionFieldProps) {
  return (
    <GrowingText
      {...field}
      className="kind-caption"
      aria-label="Caption"
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        if (event.key === "Enter" && isPlainKey(event) && !isImeKey(event.nativeEvent))
          event.preventDefault();
      }}
    />
  );
}
