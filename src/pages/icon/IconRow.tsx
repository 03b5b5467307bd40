import { Image, SmilePlus } from "lucide-react";
import { useRef, useState } from "react";
import type { Page } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { PlacedIcon } from "./PlacedIcon.tsx";
import "./iconRow.css";

const IconPickerMenu = lazyPart(() =>
  import("../../editor/pickers/IconPickerMenu.tsx").then((file) => file.IconPickerMenu),
);

interface IconRowProps {
  page: Pick<Page, "icon" | "iconSize" | "iconX">;
  isLocked: boolean;
  readOnly: boolean;
  onChange(patch: Partial<Page>): void;
  /** Opens the cover picker under a button; absent when there is a cover. */
  onAddCover?(anchor: HTMLElement): void;
}

/** The strip above the title: the icon, and what the page could still get. */
export function IconRow({ page, isLocked, readOnly, onChange, onAddCover }: IconRowProps) {
  const [isPicking, setPicking] = useState(false);
  const anchorRef = useRef<HTMLElement>(null);

  const togglePicker = (anchor: HTMLElement) => {
    if (readOnly) return;
    anchorRef.current = anchor;
    setPicking(!isPicking);
  };
  const choose = (icon: string) => {
    setPicking(false);
    onChange({ icon });
  };

  return (
    <div className={page.icon ? "icon-row has-icon" : "icon-row"} data-not-content>
      {page.icon && (
        <PlacedIcon
          page={page}
          isLocked={isLocked}
          onChange={onChange}
          onPick={readOnly ? undefined : togglePicker}
          isPicking={isPicking}
        />
      )}
      {!readOnly && (
        <div className="page-look-buttons">
          {!page.icon && (
            <Button variant="quiet" icon={SmilePlus} onClick={(event) => togglePicker(event.currentTarget)}>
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
          anchorRef={anchorRef}
          className="picker-frame"
          label="Page icon"
          onPick={choose}
          onRemove={page.icon ? () => choose("") : undefined}
          onClose={() => setPicking(false)}
        />
      )}
    </div>
  );
}
