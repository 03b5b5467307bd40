import { Image, SmilePlus } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { Button } from "../../ui/Button.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import "./iconRow.css";

const IconPickerMenu = lazyPart(() =>
  import("../../editor/pickers/IconPickerMenu.tsx").then((file) => file.IconPickerMenu),
);

export interface IconPicking {
  isPicking: boolean;
  toggle(anchor: HTMLElement): void;
}

interface IconRowProps {
  className?: string;
  icon: string | undefined;
  readOnly: boolean;
  drawIcon(icon: string, picking: IconPicking): ReactNode;
  /** Takes the icon away with an empty text. */
  onChoose(icon: string): void;
  /** Opens the cover picker under a button; absent when there is a cover. */
  onAddCover?(anchor: HTMLElement): void;
}

/** The strip above the title of a page or row: the icon, and what could still be added. */
export function IconRow({
  className = "icon-row",
  icon,
  readOnly,
  drawIcon,
  onChoose,
  onAddCover,
}: IconRowProps) {
  const [isPicking, setPicking] = useState(false);
  const anchorRef = useRef<HTMLElement>(null);

  const toggle = (anchor: HTMLElement) => {
    if (readOnly) return;
    anchorRef.current = anchor;
    setPicking(!isPicking);
  };
  const choose = (chosen: string) => {
    setPicking(false);
    onChoose(chosen);
  };

  return (
    <div className={icon ? `${className} has-icon` : className} data-not-content>
      {icon && drawIcon(icon, { isPicking, toggle })}
      {!readOnly && (
        <div className="page-look-buttons">
          {!icon && (
            <Button variant="quiet" icon={SmilePlus} onClick={(event) => toggle(event.currentTarget)}>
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
          onRemove={icon ? () => choose("") : undefined}
          onClose={() => setPicking(false)}
        />
      )}
    </div>
  );
}
