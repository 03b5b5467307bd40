import { type ClipboardEvent, type KeyboardEvent, type ReactNode, useState } from "react";
import { openLink } from "../../../api/links.ts";
import { normalizeLink } from "../../../model/text/links.ts";
import { useComposedText } from "../../../store/workspace/useComposedText.ts";
import { type CellPlace, type CellRun, linkedCellText } from "./tableEdits.ts";
import "../kinds.css";

interface TableCellProps {
  value: string;
  place: CellPlace;
  isHeader: boolean;
  onChange(text: string): void;
  onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>): void;
  onPaste(event: ClipboardEvent<HTMLTextAreaElement>): void;
  /** Tools of the row or column that hang on this cell. */
  children?: ReactNode;
}

function CellLink({ text, href }: { text: string; href: string }) {
  return (
    <a
      href={href}
      tabIndex={-1}
      onClick={(event) => {
        event.preventDefault();
        void openLink(href);
      }}
    >
      {text}
    </a>
  );
}

function LinkedText({ runs }: { runs: CellRun[] }) {
  return (
    <span className="table-cell-links" dir="auto">
      {runs.map(({ text, href }, index) => {
        const address = href && normalizeLink(href);
        // biome-ignore lint/suspicious/noArrayIndexKey: runs of a text have nothing but their order
        return address ? <CellLink key={index} text={text} href={address} /> : text;
      })}
    </span>
  );
}

export function TableCell({
  value,
  place,
  isHeader,
  onChange,
  onKeyDown,
  onPaste,
  children,
}: TableCellProps) {
  const [isEditing, setEditing] = useState(false);
  const field = useComposedText(value, onChange);
  const { row, column } = place;
  // The field is always there to take focus and presses; links lie over it while it is left alone.
  const links = isEditing ? null : linkedCellText(value);
  const shownText = links ? links.map((run) => run.text).join("") : field.value;
  // Not a `th`: a cell that comes to stand in the header would be made anew, and whoever writes in it thrown out.
  const header = row === 0 ? "columnheader" : "rowheader";
  return (
    <td
      className={links ? "table-cell with-links" : "table-cell"}
      role={isHeader ? header : undefined}
      data-column={column}
    >
      <span className="growing-text" data-text={shownText}>
        <textarea
          {...field}
          dir={field.value ? "auto" : undefined}
          rows={1}
          data-cell={`${row}:${column}`}
          data-not-content={links ? "" : undefined}
          aria-label={`Row ${row + 1}, column ${column + 1}`}
          onKeyDown={onKeyDown}
          onPaste={onPaste}
          onFocus={() => setEditing(true)}
          onBlur={() => setEditing(false)}
        />
        {links && <LinkedText runs={links} />}
      </span>
      {children}
    </td>
  );
}
