import { Check } from "lucide-react";

interface SourceItemProps {
  title: string;
  /** What stands under the title. */
  place: string;
  /** Which of the two people wrote. */
  ownText?: "title" | "both";
  /** What speaks for it or against it. */
  note?: string;
  isChosen: boolean;
  disabled?: boolean;
  onSelect(): void;
}

/** Something that a tile may read. */
export function SourceItem(props: SourceItemProps) {
  const { title, place, ownText, note, isChosen, disabled, onSelect } = props;
  // Where people wrote nothing, the word for that is translated.
  const own = { dir: "auto", "data-empty-title": "" };
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      disabled={disabled}
      className="menu-item source-item"
      onClick={onSelect}
    >
      <span>
        <b {...(ownText && own)}>{title}</b>
        <small {...(ownText === "both" && own)}>{place}</small>
      </span>
      {isChosen ? <Check size={15} aria-hidden="true" /> : note && <small>{note}</small>}
    </button>
  );
}
