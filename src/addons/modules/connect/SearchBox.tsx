/*
 * Draws a search field whose text belongs to the parent: typing goes out through onChange and
 * comes back as value.
 */
import { Search } from "lucide-react";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";

interface SearchBoxProps {
  placeholder: string;
  value: string;
  /**
   * Only marks the input with a data attribute; moving the focus is up to whoever looks for it.
   */
  takesFocus?: boolean;
  onChange(value: string): void;
  /** Enter picks the first that was found. */
  onPickFirst(): void;
}

export function SearchBox({ placeholder, value, takesFocus, onChange, onPickFirst }: SearchBoxProps) {
  return (
    <div className="connect-search">
      <Search size={15} aria-hidden="true" />
      <input
        dir="auto"
        aria-label={placeholder}
        placeholder={placeholder}
        data-autofocus={takesFocus ? "" : undefined}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // Enter that belongs to an input method confirms a word and must not pick anything, nor
          // does Enter pick while the query is blank.
          if (event.key !== "Enter" || isImeKey(event.nativeEvent) || !value.trim()) return;
          event.preventDefault();
          onPickFirst();
        }}
      />
    </div>
  );
}
