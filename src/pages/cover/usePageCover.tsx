import { type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef, PageLook } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { lazyCode, lazyPart } from "../../ui/lazyPart.tsx";
import type { CoverTab } from "./CoverPicker.tsx";
import type { CoverPosition } from "./coverValues.ts";

const CoverBanner = lazyPart(() => import("./CoverBanner.tsx").then((file) => file.CoverBanner), {
  isUrgent: true,
  texts: "page",
});
const CoverPicker = lazyPart(() => import("./CoverPicker.tsx").then((file) => file.CoverPicker));
const uploads = lazyCode(() => import("./coverUploads.ts"));
const RepositionedCover = lazyPart(() =>
  import("./RepositionedCover.tsx").then((file) => file.RepositionedCover),
);

const centred: CoverPosition = { x: 50, y: 50 };
const pictureFileEndings = ".png,.jpg,.jpeg,.webp,.gif";

export type CoverPatch = Pick<PageLook, "cover" | "coverPosition">;

interface PageCoverOptions extends CoverPatch {
  /** The page or row that is shown. */
  ownerId: string;
  /** Receives the new cover, to be put into the newest record. */
  onChange(patch: CoverPatch): void;
  readOnly?: boolean;
}

interface PageCover {
  fileInput: ReactNode;
  banner: ReactNode;
  picker: ReactNode;
  /** Opens the picker at an element, or closes it. */
  toggle(anchor?: HTMLElement): void;
}

interface CoverState {
  ownerId: string;
  tab: CoverTab;
  isOpen: boolean;
  isUploading: boolean;
  isRepositioning: boolean;
  error: string;
}

const closedFor = (ownerId: string, tab: CoverTab = "gallery"): CoverState => ({
  ownerId,
  tab,
  isOpen: false,
  isUploading: false,
  isRepositioning: false,
  error: "",
});

/** True until another item is shown or the component leaves the screen. */
function useShownToken(ownerId: string): RefObject<object | null> {
  const token = useRef<object | null>(null);
  useEffect(() => {
    token.current = { ownerId };
    return () => {
      token.current = null;
    };
  }, [ownerId]);
  return token;
}

/** Everything about the cover of one page or row, in pieces that its view puts in their places. */
export function usePageCover(options: PageCoverOptions): PageCover {
  const { ownerId, cover, coverPosition, onChange, readOnly = false } = options;
  const files = useFileStore();
  const [kept, setKept] = useState(() => closedFor(ownerId));
  const state = kept.ownerId === ownerId ? kept : closedFor(ownerId, kept.tab);
  const update = (patch: Partial<CoverState>) =>
    setKept((last) => ({ ...(last.ownerId === ownerId ? last : closedFor(ownerId, last.tab)), ...patch }));
  const anchorRef = useRef<HTMLElement>(null);
  const inputRef = useRef<HTMLInputElement>(null);
  const shown = useShownToken(ownerId);

  const toggle = (anchor?: HTMLElement) => {
    if (readOnly) return;
    anchorRef.current = anchor ?? anchorRef.current;
    update({ isOpen: !state.isOpen });
  };
  const choose = (next: MediaRef | undefined) => {
    update({ isOpen: false, error: "" });
    onChange({ cover: next, coverPosition: undefined });
  };
  const upload = async (start: Promise<MediaRef | undefined>) => {
    const token = shown.current;
    update({ isUploading: true, error: "" });
    try {
      const picture = await start;
      if (shown.current !== token) return;
      update({ isUploading: false });
      if (!picture) return;
      update({ isOpen: false, isRepositioning: false });
      onChange({ cover: picture, coverPosition: centred });
    } catch (error) {
      if (shown.current !== token) return;
      const message = error instanceof Error ? error.message : "";
      update({ isUploading: false, error: message || "Could not upload that image." });
    }
  };
  const takeFile = (file: File | undefined) => {
    if (file) void upload(uploads.fetch().then(({ storeFile }) => storeFile(file, files)));
  };

  const position = coverPosition ?? centred;
  const isRepositioning = state.isRepositioning && !readOnly && isPictureRef(cover);
  return {
    toggle,
    fileInput: (
      <input
        ref={inputRef}
        type="file"
        hidden
        accept={pictureFileEndings}
        onChange={(event) => {
          takeFile(event.target.files?.[0]);
          // The same file can be chosen again.
          event.target.value = "";
        }}
      />
    ),
    banner: isRepositioning ? (
      <RepositionedCover
        cover={cover}
        position={position}
        onSave={(next) => onChange({ cover, coverPosition: next })}
        onClose={() => update({ isRepositioning: false })}
      />
    ) : (
      cover && (
        <CoverBanner
          cover={cover}
          position={position}
          readOnly={readOnly}
          onReposition={() => update({ isRepositioning: true, isOpen: false })}
          onChangeCover={toggle}
        />
      )
    ),
    picker: state.isOpen && !readOnly && (
      <CoverPicker
        anchorRef={anchorRef}
        onClose={() => update({ isOpen: false })}
        cover={cover}
        tab={state.tab}
        onTab={(tab) => update({ tab })}
        error={state.error}
        isUploading={state.isUploading}
        onChoose={choose}
        onUpload={() => {
          update({ error: "" });
          if (desktop()?.chooseImage)
            void upload(uploads.fetch().then(({ choosePicture }) => choosePicture(files)));
          else inputRef.current?.click();
        }}
      />
    ),
  };
}
