import { useComposedText } from "../../store/workspace/useComposedText.ts";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { GrowingText } from "./GrowingText.tsx";

interface CaptionFieldProps {
  placeholder: string;
  value: string;
  onChange(value: string): void;
  onBlur?(): void;
}

/** The line of text below a picture or embed. */
export function CaptionField({ value, onChange, ...props }: CaptionFieldProps) {
  const field = useComposedText(value, onChange);
  return (
    <GrowingText
      {...props}
      {...field}
      className="kind-caption"
      aria-label="Caption"
      onKeyDown={(event) => {
        if (event.key === "Enter" && isPlainKey(event) && !isImeKey(event.nativeEvent))
          event.preventDefault();
      }}
    />
  );
}
