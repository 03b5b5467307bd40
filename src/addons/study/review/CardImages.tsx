/*
 * Draws the images of an answer, each distinct source once, as the source is also the React key. A
 * data URL is drawn at once; any other source is read through `context.files`, and an empty span
 * holds its place until a URL arrives.
 */
import { useEffect, useState } from "react";
import { isDataImageUrl } from "../../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../../model/records.ts";
import type { AddonContext } from "../../api/addonApi.ts";

interface CardImagesProps {
  context: Pick<AddonContext, "files">;
  sources: readonly MediaRef[];
}

/** The pictures of an answer. */
export function CardImages({ context, sources }: CardImagesProps) {
  return (
    <div className="study-pictures">
      {[...new Set(sources)].map((source) => (
        <CardImage key={source} context={context} source={source} />
      ))}
    </div>
  );
}

function CardImage({ context, source }: Pick<CardImagesProps, "context"> & { source: MediaRef }) {
  const [url, setUrl] = useState(() => (isDataImageUrl(source) ? source : ""));
  useEffect(() => {
    if (isDataImageUrl(source)) return;
    // Cleared on cleanup, so that a read that ends late sets no state for an earlier source.
    let isShown = true;
    context.files.toDataUrl(source).then(
      (read) => isShown && setUrl(read),
      // Its place stays empty.
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [context, source]);
  return url ? <img src={url} alt="Answer" /> : <span className="study-picture-awaited" />;
}
