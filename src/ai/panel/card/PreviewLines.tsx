import { Minus, Pencil, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { bringsAddress } from "../../tools/preview/changedRecords.ts";
import { capList } from "./capList.ts";

const marks = {
  added: { icon: Plus, color: "green" },
  changed: { icon: Pencil, color: "yellow" },
  removed: { icon: Minus, color: "red" },
} as const;

/** One line of a card: its mark tells what happens to what stands behind it. */
export function PreviewLine({ kind, children }: { kind: keyof typeof marks; children: ReactNode }) {
  const { icon: Icon, color } = marks[kind];
  return (
    <div className={`preview-line is-${kind}`}>
      <Icon size={16} data-color={color} aria-hidden="true" />
      <div>{children}</div>
    </div>
  );
}

/** A value with what it becomes. */
export const PreviewValue = ({ name, from, to }: { name?: string; from: string; to: string }) => (
  <span className="preview-cell">
    {name !== undefined && (
      <>
        <bdi dir="auto">{name}</bdi>
        {": "}
      </>
    )}
    {from ? <del dir="auto">{from}</del> : <span>empty</span>}
    <span className="preview-arrow points-along">→</span>
    {to ? <ins dir="auto">{to}</ins> : <span>empty</span>}
  </span>
);

interface PreviewLinesProps {
  kind: keyof typeof marks;
  /** What people or the model wrote. */
  lines: readonly string[];
  /** What each of them is, such as "Row:". */
  label?: string;
}

/** The first lines of a list, and how many more there are. */
export function PreviewLines({ kind, lines, label }: PreviewLinesProps) {
  const Text = ({ added: "ins", changed: "span", removed: "del" } as const)[kind];
  const { shown, more } = capList(lines, (line) => bringsAddress(line));
  return (
    <>
      {shown.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and none ever moves
        <PreviewLine key={index} kind={kind}>
          {label ? (
            <Text>
              <span>{label}</span> <bdi dir="auto">{line}</bdi>
            </Text>
          ) : (
            <Text dir="auto">{line}</Text>
          )}
        </PreviewLine>
      ))}
      <MoreLines count={more} />
    </>
  );
}

export const MoreLines = ({ count }: { count: number }) =>
  count > 0 && <p className="preview-more">{`and ${count} more`}</p>;
