import { ArrowUpRight, Database } from "lucide-react";
import { propertyTypeLabel } from "../../../database/engine/properties/propertyTypes.ts";
import { localize } from "../../../i18n/localize.ts";
import type { ColumnType } from "../../../model/records.ts";
import { bringsAddress } from "../../tools/preview/changedRecords.ts";
import type { DatabasePreview } from "../../tools/preview/pagePreview.ts";
import { computedSign } from "../../tools/preview/previewCell.ts";
import { capList } from "./capList.ts";
import { PreviewLine, PreviewLines, PreviewValue } from "./PreviewLines.tsx";

/** So many properties have room on a card. */
const mostColumns = 5;

const typeName = (type: string) => localize(propertyTypeLabel(type as ColumnType)).toLowerCase();

/** A database that is made or changed. */
export function ChangePreviewDatabase({ database }: { database: DatabasePreview }) {
  const { title, isNew, columns, rowCount } = database;
  return (
    <>
      <p className="preview-title preview-database">
        <Database size={14} aria-hidden="true" />
        <span>
          <b dir="auto" data-empty-title={title === "Untitled" || undefined}>
            {title}
          </b>
          {isNew && <small>{rowCount === 1 ? "1 row" : `${rowCount} rows`}</small>}
        </span>
      </p>
      {isNew && <FirstRows database={database} />}
      {columns.map(
        ({ name, type, isNew: isAdded }) =>
          isAdded && (
            <PreviewLine key={name} kind="added">
              <ins>
                <span>Property:</span> <bdi dir="auto">{name}</bdi>{" "}
                <span translate="no">({typeName(type)})</span>
              </ins>
            </PreviewLine>
          ),
      )}
      {database.retyped.map(({ name, from, to }) => (
        <PreviewLine key={name} kind="changed">
          <span>Property:</span> <bdi dir="auto">{name}</bdi>{" "}
          <span className="preview-cell" translate="no">
            <del>{typeName(from)}</del>
            <span className="preview-arrow points-along">→</span>
            <ins>{typeName(to)}</ins>
          </span>
        </PreviewLine>
      ))}
      <PreviewLines kind="removed" label="View:" lines={database.removedTabs} />
      <PreviewLines kind="added" label="Row:" lines={database.added} />
      <ChangedRows rows={database.changed} />
      <PreviewLines kind="removed" label="Row:" lines={database.deleted} />
      <PreviewLines kind="removed" label="Written page:" lines={database.deletedPages} />
    </>
  );
}

/** What a new database begins with. */
function FirstRows({ database: { title, columns, sample } }: { database: DatabasePreview }) {
  const hidden = columns.length - mostColumns;
  const shown = columns.slice(0, mostColumns);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: wide tables are scrolled with the keyboard, too
    <div className="preview-rows" tabIndex={0}>
      <table aria-label={title} translate="no">
        <thead>
          <tr>
            {shown.map(({ name, type }) => (
              <th key={name} scope="col" data-tip={typeName(type)}>
                {type === "relation" && <ArrowUpRight size={11} aria-hidden="true" />}
                <bdi dir="auto">{name}</bdi>
              </th>
            ))}
            {hidden > 0 && <th scope="col">{`+${hidden}`}</th>}
          </tr>
        </thead>
        <tbody>
          {sample.map((cells, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no other name here, and none ever moves
            <tr key={row}>
              {shown.map(({ name }, index) => (
                <td key={name} dir="auto">
                  {cells[index] === computedSign ? <i>{computedSign}</i> : cells[index]}
                </td>
              ))}
              {hidden > 0 && <td />}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function ChangedRows({ rows }: { rows: DatabasePreview["changed"] }) {
  const { shown, more } = capList(rows, ({ cells }) => cells.some(({ from, to }) => bringsAddress(to, from)));
  return (
    <>
      {shown.map(({ title, cells }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two rows may have one title, and none ever moves
        <PreviewLine key={index} kind="changed">
          <bdi dir="auto">{title}</bdi>
          {cells.map(({ name, from, to }) => (
            <PreviewValue key={name} name={name} from={from} to={to} />
          ))}
        </PreviewLine>
      ))}
      {more > 0 && <p className="preview-more">{`and ${more} more rows`}</p>}
    </>
  );
}
