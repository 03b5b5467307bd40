import { X } from "lucide-react";
import { CellEditor } from "../../database/cells/CellEditor.tsx";
import type { CellValue, Column } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import type { RowPage } from "./useRowPage.ts";

interface Token {
  label: string;
  note: string;
  offer: string;
  /** The cell that stands for it, and the one without it. */
  cell: CellValue;
  none: CellValue;
  isIn(cell: CellValue | undefined): boolean;
}

/** What a cell of a template can hold in place of a value: it is filled in when a page is made from it. */
const tokens: Partial<Record<Column["type"], Token>> = {
  date: {
    label: "Today",
    note: "the day it's made",
    offer: "Use today when a page is made",
    cell: "@today",
    none: "",
    isIn: (cell) => cell === "@today",
  },
  person: {
    label: "Me",
    note: "whoever makes it",
    offer: "Use me when a page is made",
    cell: ["@me"],
    none: [],
    isIn: (cell) => Array.isArray(cell) && cell.includes("@me"),
  },
};

export const hasToken = ({ type }: Column): boolean => tokens[type] !== undefined;

/** The cell of a template for a date or a person, with the choice to leave it to the moment of making. */
export function TemplateToken({ page, column }: { page: RowPage; column: Column }) {
  const { row, cells, isLocked } = page;
  const token = tokens[column.type];
  if (!token) return null;
  const { label, note, offer, cell, none } = token;
  const set = (value: CellValue) => cells.setCell(row.id, column.id, value);
  if (token.isIn(row.cells[column.id])) {
    return (
      <span className="template-token">
        <strong>{label}</strong>
        <span>{note}</span>
        <IconButton
          icon={X}
          size={14}
          label={`Stop using ${label}`}
          disabled={isLocked}
          onClick={() => set(none)}
        />
      </span>
    );
  }
  return (
    <>
      <CellEditor view={cells} row={row} column={column} />
      <Button
        variant="quiet"
        className="template-token-offer"
        data-tip={offer}
        disabled={isLocked}
        onClick={() => set(cell)}
      >
        {label}
      </Button>
    </>
  );
}
