import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { OpenButton } from "../art/OpenButton.tsx";
import { type Tone, toneOf } from "./tone.ts";

interface DueEntryProps {
  item: DueItem;
  /** When it is due, in few words; it may be empty. */
  when: string;
  tone?: Tone;
  open(item: DueItem): void;
}

/** A line of a list: the name gives way, the time never does. */
export function DueEntry({ item, when, tone, open }: DueEntryProps) {
  const { className, ...color } = toneOf(tone);
  return (
    <li>
      <OpenButton {...color} className={`due-entry ${className}`} onClick={() => open(item)}>
        <span dir="auto">{item.name}</span>
        {when && <span>{when}</span>}
      </OpenButton>
    </li>
  );
}
