/*
 * Renders a bug button, whatever children are passed in and a help button, and mounts the lazily
 * loaded desk while a wish is set. Both buttons write the same state, and the desk gets its setter
 * too, so it can move on to another wish by itself. The desk is anchored to the help button even
 * when the bug button opened it.
 */
import { Bug, CircleQuestionMark } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { HelpWish } from "./HelpDesk.tsx";

const HelpDesk = lazyPart(() => import("./HelpDesk.tsx").then((file) => file.HelpDesk));

/** The buttons at the end of the rail: what is wrong, settings, and help. */
export function HelpMenu({ children }: { children: ReactNode }) {
  // Null means no desk. The help button turns a set wish back to null, so with "bug" showing it
  // closes rather than switches to the menu. The wish is also the desk's key: going from "menu" to
  // "bug" mounts a fresh desk with no state carried over.
  const [wish, setWish] = useState<HelpWish | null>(null);
  const button = useRef<HTMLButtonElement>(null);
  return (
    <>
      <IconButton
        icon={Bug}
        size={18}
        label="Report a bug"
        className="rail-bug"
        onClick={() => setWish("bug")}
      />
      {children}
      <IconButton
        ref={button}
        icon={CircleQuestionMark}
        size={18}
        label="Help and feedback"
        aria-haspopup="menu"
        aria-expanded={wish === "menu"}
        onClick={() => setWish(wish ? null : "menu")}
      />
      {wish && <HelpDesk key={wish} wish={wish} anchorRef={button} onWish={setWish} />}
    </>
  );
}
