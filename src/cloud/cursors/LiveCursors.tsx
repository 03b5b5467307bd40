/*
 * Draws the other members' positions in a layer that is portalled into the body. React renders
 * only the markers, while a loop of animation frames finds each marker by its `data-key` and
 * writes opacity and transform straight to its style. Glides, held places and face counts live in
 * refs, so they carry over from frame to frame without a render. The page tree lies outside this
 * layer and gets a `--faces` property on its items, which has to be taken back when the loop
 * stops.
 */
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

/** So many pictures fit beside one page of the tree; the head of the page shows the others. */
const mostFaces = 3;

/** Titles in the page tree end before the pictures that stand beside them. */
function makeRoom(faces: ReadonlyMap<HTMLElement, number>, before: Iterable<HTMLElement>): void {
  // Items that had pictures in the frame before and have none now lose the property.
  for (const item of before) if (!faces.has(item)) item.style.removeProperty("--faces");
  for (const [item, count] of faces) {
    // This runs on every frame, so the style is written only when the count differs.
    if (item.style.getPropertyValue("--faces") !== `${count}`) item.style.setProperty("--faces", `${count}`);
  }
}

/** Shows where the other members are: pins on the page, and small pictures beside the page tree. */
export function LiveCursors({ pageId, people, pages, send }: LiveCursorsProps) {
  useCursorSending(pageId, send);
  const cursors = useReceivedCursors(pageId, people);
  const layer = useRef<HTMLDivElement>(null);
  const glides = useRef(new Map<string, Glide>());
  const places = useRef(new Map<string, HeldPlace>());
  const faces = useRef(new Map<HTMLElement, number>());

  // An effect event sees the latest `cursors`, `people` and `pages`, so the loop need not restart
  // when they change.
  const draw = useEffectEvent((now: number, isStill: boolean) => {
    const place = (key: string, point: AnchorPoint | null, spot: string) => {
      const element = layer.current?.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`);
      if (!element) return;
      // Without a point the marker only turns invisible; its last transform and glide stay as they
      // were.
      element.style.opacity = point ? "1" : "0";
      if (!point) return;
      const glide = nextGlide(glides.current.get(key), point, spot, now, isStill);
      glides.current.set(key, glide);
      element.style.transform = `translate(${screenLength(glide.drawn.x)}, ${screenLength(glide.drawn.y)})`;
    };

    for (const [userId, received] of cursors) {
      // The place held for a person feeds into the next call, so it must be stored again on every
      // frame.
      const held = holdPlace(places.current.get(userId), received);
      places.current.set(userId, held);
      const anchor = { ...received, offset: held.offset };
      // The spot is the anchor with its offset set to 0: a change of offset alone leaves the
      // string equal, while any other change of the anchor makes a new spot.
      place(`page:${userId}`, anchorPoint(anchor), JSON.stringify({ ...anchor, offset: 0 }));
    }
    const markersAt = new Map<string, number>();
    const nextFaces = new Map<HTMLElement, number>();
    for (const { userId, pageIds } of people) {
      const openPage = pageIds[0];
      // Asked with index 0 only to learn which item stands for the page. Counting goes by that
      // item, so people on different pages that lead to the same item share one row.
      const item = openPage ? pageTreeAnchorPoint(openPage, pages, 0)?.itemPageId : undefined;
      const index = item ? (markersAt.get(item) ?? 0) : 0;
      // With four people at one item, the first three get indexes 0, 1 and 2 and leave the count
      // at 3. The fourth gets index 3, which is not below `mostFaces`, so the point is null and
      // the picture is hidden.
      const point =
        openPage && item && index < mostFaces ? pageTreeAnchorPoint(openPage, pages, index) : null;
      if (item && point) {
        markersAt.set(item, index + 1);
        nextFaces.set(point.reference as HTMLElement, index + 1);
      }
      place(`side:${userId}`, point, item ?? "");
    }
    // The old counts must be compared before the next line replaces them.
    makeRoom(nextFaces, faces.current.keys());
    faces.current = nextFaces;
  });

  // A boolean keeps the loop running when `people` is a new array; it starts or stops only when
  // the first person comes or the last one goes.
  const isAlone = people.length === 0;
  useEffect(() => {
    if (isAlone) return;
    const isStill = prefersReducedMotion();
    let frame = requestAnimationFrame(function next(now) {
      draw(now, isStill);
      frame = requestAnimationFrame(next);
    });
    // `frame` holds the id of the latest request, so this cancels the one still pending.
    return () => {
      cancelAnimationFrame(frame);
      makeRoom(new Map(), faces.current.keys());
    };
  }, [isAlone]);

  return createPortal(
    <div ref={layer} className="live-cursors" aria-hidden="true" translate="no">
      {people.map(({ userId, name }) => (
        <div key={userId} {...personColor(userId)}>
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
