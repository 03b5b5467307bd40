import { rowTitle } from "../../model/databaseIndex.ts";
import type { MediaRef, Row } from "../../model/records.ts";
import { contentPlainText } from "../../model/text/contentText.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { useMediaUrl } from "../../store/files/fileStoreContext.ts";
import { CardProperty } from "../cells/CardProperty.tsx";
import type { LayoutProps } from "../views/databaseView.ts";
import { NewPageButton, RowTitle } from "./ListLayout.tsx";
import { rowPreview } from "./rowPreview.ts";
import "./galleryLayout.css";

/** A grid of cards, each with a picture or the first words of its row's page. */
export function GalleryLayout({ view }: LayoutProps) {
  const { block, filteredRows, rowLimit, visibleColumns } = view;
  return (
    <>
      <div className="database-gallery">
        {filteredRows.slice(0, rowLimit).map((row) => (
          <button
            key={row.id}
            type="button"
            className="gallery-card"
            data-navigates=""
            data-live-row={row.id}
            onClick={() => view.showRow(row.id)}
          >
            <CardPicture view={view} row={row} />
            <span className="gallery-card-title">
              {row.icon && <PageIcon icon={row.icon} />}
              <RowTitle title={rowTitle(block, row)} />
            </span>
            <span className="gallery-card-properties">
              {visibleColumns.slice(1).map((column) => (
                <CardProperty key={column.id} view={view} row={row} column={column} />
              ))}
            </span>
          </button>
        ))}
        <NewPageButton onClick={() => view.addRow({}, true)} />
      </div>
      {view.loadMoreButton(filteredRows.length)}
    </>
  );
}

function CardPicture({ view: { block }, row }: LayoutProps & { row: Row }) {
  const preview = rowPreview(block, row);
  if (preview.kind === "background") {
    return <span className="gallery-picture" style={{ background: preview.background }} />;
  }
  return (
    <span className="gallery-picture">
      {preview.kind === "picture" ? (
        <Picture picture={preview.picture} position={preview.position} />
      ) : (
        <span className="gallery-text" dir="auto">
          {contentPlainText(preview.text)}
        </span>
      )}
    </span>
  );
}

function Picture({ picture, position }: { picture: MediaRef; position?: Row["coverPosition"] }) {
  const { url } = useMediaUrl(picture);
  if (!url) return null;
  const objectPosition = position && `${position.x}% ${position.y}%`;
  return <img src={url} alt="" loading="lazy" draggable={false} style={{ objectPosition }} />;
}
