import { useEffect, useState } from "react";
import { loadTypesetter, renderTex } from "./typesetter.ts";

/** `renderTex` once the typesetter and its style sheet are there; until then nothing. */
export function useTypesetter(): typeof renderTex | null {
  const [render, setRender] = useState<typeof renderTex | null>(null);
  useEffect(() => {
    let isShown = true;
    Promise.all([loadTypesetter(), import("./typesetEquation.css")]).then(
      () => {
        if (isShown) setRender(() => renderTex);
      },
      // Without a connection the source stays readable; the next equation shown tries again.
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return render;
}
