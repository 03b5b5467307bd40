import { AppWindow, Maximize2, PanelRight } from "lucide-react";
import { useState } from "react";
import { localize } from "../../i18n/localize.ts";
import { mergeWords } from "../../model/merge/mergeWords.ts";
import { currentUserId } from "../../model/people.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { OwnText } from "../cells/OwnText.tsx";
import { inOneLine, useCellDraft } from "../cells/useCellDraft.ts";
import { plainCellText } from "../engine/cells/cellValues.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { NextTitle } from "./NextTitle.tsx";
import { newTitleMark, othersTitleMark, rowTitleMark, showCell } from "./tableCells.ts";

export type OpenMode = NonNullable<DatabaseBlock["openIn"]>;

const openModes = {
  side: { icon: PanelRight, label: "Open in side peek" },
  center: { icon: AppWindow, label: "Open in center peek" },
  full: { icon: Maximize2, label: "Open in full page" },
} as const;

interface TitleCellProps extends LayoutProps {
  row: Row;
  column: Column;
  openMode: OpenMode;
  isActive: boolean;
}

/** For so long whoever made a row may still be writing its title, which is stored when the writing rests. */
const namingTime = 60_000;

const isNamedByOther = ({ createdBy, createdAt = 0, updatedAt }: Row): boolean =>
  createdBy !== undefined &&
  createdBy !== currentUserId() &&
  createdAt === updatedAt &&
  Date.now() - createdAt < namingTime;

/** The title of a row, which opens its page. */
export function TitleCell({ view, row, column, openMode, isActive }: TitleCellProps) {
  const { icon: OpenIcon, label } = openModes[openMode] ?? openModes.side;
  const open = () => view.showRow(row.id);
  return (
    <div className="row-title">
      <button
        type="button"
        {...rowTitleMark}
        {...(isNamedByOther(row) && othersTitleMark)}
        data-tip="Open"
        data-navigates=""
        onClick={open}
      >
        {row.icon && <PageIcon icon={row.icon} />}
        <OwnText text={plainCellText(row.cells[column.id])} />
      </button>
      <button type="button" className="open-row" data-tip={label} data-navigates="" onClick={open}>
        <OpenIcon size={13} aria-hidden="true" />
        <span>Open</span>
      </button>
      {isActive && <NextTitle onBegin={() => view.insertRowBelow(row.id)} onEnter={open} />}
    </div>
  );
}

const asTyped = (text: string) => text;

interface TitleFieldProps extends LayoutProps {
  row: Row;
  column: Column;
  onLeave(): void;
}

/** The title of a row while it is written. */
export function TitleField({ view, row, column, onLeave }: TitleFieldProps) {
  const write = (value: CellValue) => view.setCell(row.id, column.id, value);
  const field = useCellDraft(row.cells[column.id], asTyped, write, mergeWords);
  const [isNew] = useState(row.createdAt === row.updatedAt && plainCellText(row.cells[column.id]) === "");
  return (
    <input
      {...field}
      value={inOneLine(field.value)}
      {...(isNew && newTitleMark)}
      autoFocus
      type="text"
      dir="auto"
      className="row-title-field"
      aria-label={column.name}
      translate="no"
      placeholder={localize("Untitled")}
      onFocus={({ currentTarget }) => {
        currentTarget.select();
        showCell(currentTarget);
      }}
      onBlur={() => {
        field.onBlur();
        onLeave();
      }}
    />
  );
}
