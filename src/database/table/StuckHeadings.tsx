import { type RefObject, useEffect, useRef } from "react";
import { propertyTypeIcon } from "../cells/propertyTypeIcon.ts";
import { showsFigures } from "../cells/showsFigures.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { columnWidth } from "./tableWidths.ts";

interface StuckHeadingsProps extends LayoutProps {
  /** Where the frozen ones stay while the table scrolls sideways. */
  frozen: readonly number[];
  /** Opens the menu of a property under its name here. */
  onOpen(columnId: string, anchorRef: RefObject<HTMLElement>): void;
}

/**
 * The names of the properties at the top of the page, once their headings scrolled out of sight: the table
 * scrolls sideways in a frame of its own, which its headings cannot leave. Keys and screen readers have those.
 */
export function StuckHeadings({ view, frozen, onOpen }: StuckHeadingsProps) {
  const line = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const names = line.current;
    const frame = names?.parentElement?.nextElementSibling;
    const headings = frame?.querySelector("thead > tr");
    if (!names || !frame || !headings) return;
    const follow = () => {
      names.scrollLeft = frame.scrollLeft;
    };
    const sight = new IntersectionObserver(([entry]) => {
      if (!entry) return;
      const { isIntersecting, boundingClientRect, rootBounds } = entry;
      names.hidden = isIntersecting || boundingClientRect.top > (rootBounds?.top ?? 0);
      follow();
    });
    sight.observe(headings);
    frame.addEventListener("scroll", follow, { passive: true });
    return () => {
      sight.disconnect();
      frame.removeEventListener("scroll", follow);
    };
  }, []);

  return (
    <div className="stuck-headings" aria-hidden="true">
      <div ref={line} hidden>
        <span className="row-grip" data-frozen={frozen.length > 0 || undefined} />
        {view.visibleColumns.map((column, index) => {
          const Icon = propertyTypeIcon(column.type);
          return (
            <button
              key={column.id}
              type="button"
              tabIndex={-1}
              className="property-heading"
              data-figures={showsFigures(view, column) || undefined}
              style={{ inlineSize: columnWidth(column), insetInlineStart: frozen[index] }}
              data-frozen={frozen[index] === undefined ? undefined : true}
              onClick={({ currentTarget }) => onOpen(column.id, { current: currentTarget })}
            >
              <Icon size={15} />
              <span dir={column.name ? "auto" : undefined}>{column.name || "Untitled"}</span>
            </button>
          );
        })}
      </div>
    </div>
  );
}
