import type { RefObject } from "react";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import type { FoldedCrumbsProps } from "./Breadcrumbs.tsx";

interface HiddenCrumbsProps extends FoldedCrumbsProps {
  /** A block is carried over the way: it may go on to what lies around the menu. */
  isForDrop: boolean;
  anchorRef: RefObject<HTMLElement | null>;
  onClose(): void;
}

/** The pages between the ends of a long way. */
export function HiddenCrumbs({
  crumbs,
  dropId,
  dropHandlers,
  onSelectPage,
  isForDrop,
  anchorRef,
  onClose,
}: HiddenCrumbsProps) {
  return (
    <FloatingMenu anchorRef={anchorRef} label="Pages between" modal={!isForDrop} onClose={onClose}>
      {crumbs.map(({ id, title, icon }) => (
        <div
          key={id}
          role="presentation"
          className={dropId === id ? "drop-target" : undefined}
          {...dropHandlers(id)}
        >
          <MenuItem
            picture={<PageIcon icon={icon} />}
            label={title || "Untitled"}
            hasOwnLabel={title !== ""}
            onSelect={() => {
              onClose();
              onSelectPage(id);
            }}
          />
        </div>
      ))}
    </FloatingMenu>
  );
}
