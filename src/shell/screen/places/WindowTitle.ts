import { useEffect } from "react";
import { useSettled } from "../../../store/workspace/useWorkspace.ts";
import { usePlace } from "../screenContext.ts";
import { faceOf } from "./placeKinds.ts";

const product = "Ruvel";

/** Names the window after what it shows, so that it is found among others. */
export function WindowTitle(): null {
  const place = usePlace();
  const title = useSettled(({ pages }) => faceOf(place, pages)?.title);
  useEffect(() => {
    document.title = title ? `${title} · ${product}` : product;
    return () => {
      document.title = product;
    };
  }, [title]);
  return null;
}
