import { useEffect, useState } from "react";
import type { MediaRef } from "../../model/records.ts";
import type { ReadFile } from "./drawingData.ts";

interface Preview {
  url?: string;
  /** The picture is on its way. */
  isLoading: boolean;
}

/** The picture of a drawing as a `data:` address. One that cannot be read is missing. */
export function usePreviewUrl(reference: MediaRef | undefined, toDataUrl: ReadFile): Preview {
  const [read, setRead] = useState<{ reference?: MediaRef; url?: string }>({});
  const isInline = reference?.startsWith("data:") === true;
  useEffect(() => {
    if (!reference || isInline) return;
    let isWanted = true;
    const take = (url?: string) => {
      if (isWanted) setRead({ reference, url });
    };
    toDataUrl(reference).then(take, () => take());
    return () => {
      isWanted = false;
    };
  }, [reference, isInline, toDataUrl]);
  if (!reference || isInline) return { url: reference, isLoading: false };
  return read.reference === reference ? { url: read.url, isLoading: false } : { isLoading: true };
}
