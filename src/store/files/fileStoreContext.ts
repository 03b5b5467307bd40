import { createContext, use, useEffect, useState, useSyncExternalStore } from "react";
import { coverArtUrl, isCoverArtRef, isFileRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";
import type { TeamFileStore } from "./teamFileStore.ts";

/** The file store of what is open: a cloud workspace, or a page shared from one. */
export const FileStoreContext = createContext<TeamFileStore | null>(null);

export function useFileStore(): TeamFileStore | null {
  return use(FileStoreContext);
}

export interface MediaUrl {
  /** What an image element can show; absent until a stored picture is there. */
  url?: string;
  status: "ready" | "loading" | "error";
  /** Tries again after an error. */
  retry(): void;
}

/** Where to find any picture value; a stored one is loaded, and kept while the component shows it. */
export function useMediaUrl(value: MediaRef | undefined): MediaUrl {
  const files = useFileStore();
  const ref = isFileRef(value) ? value : null;
  const [attempt, setAttempt] = useState(0);
  const [failure, setFailure] = useState<{ files: TeamFileStore; ref: MediaRef; attempt: number } | null>(
    null,
  );
  const storedUrl = useSyncExternalStore(
    (listener) => files?.subscribe(listener) ?? (() => {}),
    () => (ref ? files?.peek(ref) : undefined),
  );

  useEffect(() => {
    if (!files || !ref) return;
    let isShown = true;
    files.retain(ref);
    files.load(ref).catch(() => {
      if (isShown) setFailure({ files, ref, attempt });
    });
    return () => {
      isShown = false;
      files.release(ref);
    };
  }, [files, ref, attempt]);

  const hasFailed = failure?.files === files && failure?.ref === ref && failure?.attempt === attempt;
  const retry = () => setAttempt((count) => count + 1);
  if (isCoverArtRef(value)) {
    const url = coverArtUrl(value);
    return { url, status: url ? "ready" : "error", retry };
  }
  if (!ref) return { url: value, status: "ready", retry };
  if (storedUrl) return { url: storedUrl, status: "ready", retry };
  return { status: !files || hasFailed ? "error" : "loading", retry };
}
