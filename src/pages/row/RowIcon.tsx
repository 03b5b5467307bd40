import { PageIcon } from "../../seams/PageIcon.tsx";
import { IconRow } from "../icon/IconRow.tsx";
import type { RowPage } from "./useRowPage.ts";

interface RowIconProps {
  page: RowPage;
  /** Opens the cover picker under a button; absent when there is a cover. */
  onAddCover?(anchor: HTMLElement): void;
}

/** The icon of a row stands where it is, unlike that of a page. */
export function RowIcon({ page, onAddCover }: RowIconProps) {
  return (
    <IconRow
      className="icon-row row-icon"
      icon={page.row.icon}
      readOnly={page.readOnly}
      onChoose={(icon) => page.patch({ icon: icon || undefined })}
      onAddCover={onAddCover}
      drawIcon={(icon, { isPicking, toggle }) => (
        <button
          type="button"
          className="icon-box"
          data-live="icon"
          aria-label="Page icon"
          aria-haspopup="dialog"
          aria-expanded={isPicking}
          disabled={page.readOnly}
          onClick={(event) => toggle(event.currentTarget)}
        >
          <PageIcon icon={icon} size={48} />
        </button>
      )}
    />
  );
}
