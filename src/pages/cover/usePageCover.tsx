import { type ReactNode, useRef, useState } from "react";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { PageLook } from "../../model/records.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";

const CoverBanner = lazyPart(() => import("./CoverBanner.tsx").then((file) => file.CoverBanner), {
  isUrgent: true,
  texts: "page",
});
const CoverChanger = lazyPart(() => import("./CoverChanger.tsx").then((file) => file.CoverChanger));
const RepositionedCover = lazyPart(() =>
  import("./RepositionedCover.tsx").then((file) => file.RepositionedCover),
);

export type CoverPatch = Pick<PageLook, "cover" | "coverPosition">;

interface PageCoverOptions extends CoverPatch {
  /** The page or row that is shown. */
  ownerId: string;
  /** Receives the new cover, to be put into the newest record. */
  onChange(patch: CoverPatch): void;
  readOnly?: boolean;
}

interface PageCover {
  banner: ReactNode;
  /** The picker, and what it leaves behind while a picture is on its way. */
  changer: ReactNode;
  /** Opens the picker at an element, or closes it. */
  toggle(anchor?: HTMLElement): void;
}

/** Everything about the cover of one page or row, in pieces that its view puts in their places. */
export function usePageCover(options: PageCoverOptions): PageCover {
  const { ownerId, cover, coverPosition: position, onChange, readOnly = false } = options;
  /** What somebody does to the cover, and to whose. */
  const [work, setWork] = useState<{ ownerId: string; step: "change" | "reposition" | "none" }>();
  const step = work?.ownerId === ownerId && !readOnly ? work.step : undefined;
  const begin = (next: "change" | "reposition" | "none") => setWork({ ownerId, step: next });
  const anchorRef = useRef<HTMLElement>(null);
  const toggle = (anchor?: HTMLElement) => {
    anchorRef.current = anchor ?? anchorRef.current;
    begin(step === "change" ? "none" : "change");
  };
  const end = () => begin("none");
  return {
    toggle,
    banner:
      step === "reposition" && isPictureRef(cover) ? (
        <RepositionedCover
          cover={cover}
          position={position}
          onSave={(next) => onChange({ cover, coverPosition: next })}
          onClose={end}
        />
      ) : (
        cover && (
          <CoverBanner
            cover={cover}
            position={position}
            readOnly={readOnly}
            onReposition={() => begin("reposition")}
            onChangeCover={toggle}
          />
        )
      ),
    changer: step && (
      <CoverChanger
        key={ownerId}
        cover={cover}
        anchorRef={anchorRef}
        isOpen={step === "change"}
        onClose={end}
        onChange={onChange}
      />
    ),
  };
}
