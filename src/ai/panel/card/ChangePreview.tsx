import { PageIcon } from "../../../seams/PageIcon.tsx";
import { bringsAddress } from "../../tools/preview/changedRecords.ts";
import type { PagePreview } from "../../tools/preview/pagePreview.ts";
import { ChangePreviewDatabase } from "./ChangePreviewDatabase.tsx";
import { capList } from "./capList.ts";
import { MoreLines, PreviewLine, PreviewLines, PreviewValue } from "./PreviewLines.tsx";
import { PreviewTile } from "./PreviewTile.tsx";

/** What a change would do, page by page. */
export function ChangePreview({ changes }: { changes: readonly PagePreview[] }) {
  return changes.map((page) => <PreviewedPage key={page.id} page={page} />);
}

const isUntitled = (title: string) => title === "Untitled" || undefined;

function PreviewedPage({ page }: { page: PagePreview }) {
  const { title, icon, isNew, parent, widened, text, moved, databases, dashboard, removedViews } = page;
  const rewritten = capList(text.changed, ({ from, to }) => bringsAddress(to, from));
  return (
    <section className="preview-page">
      <p className="preview-title">
        <PageIcon icon={icon} size={14} />
        <span>
          <b dir="auto" data-empty-title={isUntitled(title)}>
            {title}
          </b>
          {isNew && (
            <span className="preview-new" data-color="green">
              New
            </span>
          )}
          {parent !== undefined && (
            <small>
              <span>in</span>{" "}
              <bdi dir="auto" data-empty-title={isUntitled(parent)}>
                {parent}
              </bdi>
            </small>
          )}
          {widened && <small>full width</small>}
        </span>
      </p>
      <PreviewLines kind="added" lines={text.added} />
      {rewritten.shown.map(({ name, from, to }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and none ever moves
        <PreviewLine key={index} kind="changed">
          {name === undefined ? (
            <>
              <del dir="auto">{from}</del>
              <ins dir="auto">{to}</ins>
            </>
          ) : (
            <>
              <bdi dir="auto">{name}</bdi>
              <PreviewValue from={from} to={to} />
            </>
          )}
        </PreviewLine>
      ))}
      <MoreLines count={rewritten.more} />
      <PreviewLines kind="removed" lines={text.removed} />
      <PreviewLines kind="changed" label="Moved:" lines={moved} />
      {databases.map((database, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a page may hold two databases of one name
        <ChangePreviewDatabase key={index} database={database} />
      ))}
      {dashboard.length > 0 && (
        <div className="preview-tiles" role="group" aria-label="Dashboard layout">
          {dashboard.map((tiles, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows of tiles have no other name
            <ul key={row}>
              {tiles.map((tile, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: tiles may share a name
                <PreviewTile key={index} tile={tile} />
              ))}
            </ul>
          ))}
        </div>
      )}
      <PreviewLines kind="removed" label="View:" lines={removedViews} />
    </section>
  );
}
