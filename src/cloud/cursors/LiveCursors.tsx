import { useEffect, useEffectEvent, useRef } from "react";
import { createPortal } from "react-dom";
import type { Presence } from "../../api/contract/records.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { CursorAnchor } from "../../store/syncContract.ts";
import { Avatar, personColor } from "../../ui/Avatar.tsx";
import { prefersReducedMotion } from "../../ui/motion.ts";
import { screenLength } from "../../ui/screenLength.ts";
import { type AnchorPoint, anchorPoint, pageTreeAnchorPoint } from "./cursorAnchors.ts";
import { useCursorSending } from "./cursorSending.ts";
import { type Glide, nextGlide } from "./glides.ts";
import { type HeldPlace, holdPlace } from "./heldPlaces.ts";
import "./liveCursors.css";
import { useReceivedCursors } from "./receivedCursors.ts";

export interface LiveCursorsProps {
  /** The open page. */
  pageId: string | null;
  /** Everybody else who has the workspace open. */
  people: readonly Presence[];
  pages: PageMap;
  send(anchor: CursorAnchor): void;
}

/** Shows where the other members are: pins on the page, and small pictures beside the page tree. */
export function LiveCursors({ pageId, people, pages, send }: LiveCursorsProps) {
  useCursorSending(pageId, send);
  const cursors = useReceivedCursors(pageId, people);
  const layer = useRef<HTMLDivElement>(null);
  const glides = useRef(new Map<string, Glide>());
  const places = useRef(new Map<string, HeldPlace>());

  const draw = useEffectEvent((now: number, isStill: boolean) => {
    const place = (key: string, point: AnchorPoint | null, spot: string) => {
      const element = layer.current?.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`);
      if (!element) return;
      element.style.opacity = point ? "1" : "0";
      if (!point) return;
      const glide = nextGlide(glides.current.get(key), point, spot, now, isStill);
      glides.current.set(key, glide);
      element.style.transform = `translate(${screenLength(glide.drawn.x)}, ${screenLength(glide.drawn.y)})`;
    };

    for (const [userId, received] of cursors) {
      const held = holdPlace(places.current.get(userId), received);
      places.current.set(userId, held);
      const anchor = { ...received, offset: held.offset };
      place(`page:${userId}`, anchorPoint(anchor), JSON.stringify({ ...anchor, offset: 0 }));
    }
    const markersAt = new Map<string, number>();
    for (const { userId, pageIds } of people) {
      const openPage = pageIds[0];
      const item = openPage ? pageTreeAnchorPoint(openPage, pages, 0)?.itemPageId : undefined;
      const index = item ? (markersAt.get(item) ?? 0) : 0;
      const point = openPage && item ? pageTreeAnchorPoint(openPage, pages, index) : null;
      if (item && point) markersAt.set(item, index + 1);
      place(`side:${userId}`, point, item ?? "");
    }
  });

  const isAlone = people.length === 0;
  useEffect(() => {
    if (isAlone) return;
    const isStill = prefersReducedMotion();
    let frame = requestAnimationFrame(function next(now) {
      draw(now, isStill);
      frame = requestAnimationFrame(next);
    });
    return () => cancelAnimationFrame(frame);
  }, [isAlone]);

  return createPortal(
    <div ref={layer} className="live-cursors" aria-hidden="true" translate="no">
      {people.map(({ userId, name }) => (
        <div key={userId} data-color={personColor(userId)}>
          {cursors.has(userId) && (
            <div className="live-cursor" data-key={`page:${userId}`}>
              <span className="live-cursor-pin">
                <Avatar id={userId} name={name} size={22} />
              </span>
            </div>
          )}
          <div className="live-cursor" data-key={`side:${userId}`}>
            <span className="live-cursor-marker">
              <Avatar id={userId} name={name} size={16} />
            </span>
          </div>
        </div>
      ))}
    </div>,
    document.body,
  );
}
