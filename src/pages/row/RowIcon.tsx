import { Image, SmilePlus } from "lucide-react";
import { useRef, useState } from "react";
import { PageIcon } from "../../store/files/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { RowPage } from "./useRowPage.ts";
import "../icon/iconRow.css";

const IconPickerMenu = lazyPart(() =>
  import("../../editor/pickers/IconPickerMenu.tsx").then((file) => file.IconPickerMenu),
);

interface RowIconProps {
  page: RowPage;
  /** Opens the cover picker under a button; absent when there is a cover. */
  onAddCover?(anchor: HTMLElement): void;
}

/** The icon of a row, and what its page could still get. */
export function RowIcon({ page, onAddCover }: RowIconProps) {
  const { icon } = page.row;
  const [isPicking, setPicking] = useState(false);
  const anchor = useRef<HTMLButtonElement>(null);
  const toggle = () => setPicking(!isPicking);
  const choose = (next: string | undefined) => {
    setPicking(false);
    page.patch({ icon: next });
  };

  return (
    <div className={icon ? "icon-row row-icon has-icon" : "icon-row row-icon"} data-not-content>
      {icon && (
        <button
          ref={anchor}
          type="button"
          className="icon-box"
          data-live="icon"
          aria-label="Page icon"
          aria-haspopup="dialog"
          aria-expanded={isPicking}
          disabled={page.readOnly}
          onClick={toggle}
        >
          <PageIcon icon={icon} size={48} />
        </button>
      )}
      {!page.readOnly && (!icon || onAddCover) && (
        <div className="page-look-buttons">
          {!icon && (
            <Button ref={anchor} variant="quiet" icon={SmilePlus} onClick={toggle}>
              Add icon
            </Button>
          )}
          {onAddCover && (
            <Button variant="quiet" icon={Image} onClick={(event) => onAddCover(event.currentTarget)}>
              Add cover
            </Button>
          )}
        </div>
      )}
      {isPicking && (
        <IconPickerMenu
          anchorRef={anchor}
          className="picker-frame"
          label="Page icon"
          onPick={choose}
          onRemove={icon ? () => choose(undefined) : undefined}
          onClose={() => setPicking(false)}
        />
      )}
    </div>
  );
}
