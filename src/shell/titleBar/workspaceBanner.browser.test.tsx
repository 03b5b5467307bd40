import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { WorkspaceBanner } from "./WorkspaceBanner.tsx";

let root: Root | undefined;
afterEach(() => root?.unmount());

test("the words somebody reads stay in place when news comes and goes", () => {
  const column = document.body.appendChild(document.createElement("div"));
  column.style.cssText = "display: flex; flex-direction: column; block-size: 300px";
  root = createRoot(column);
  const show = (saveProblem?: "full") =>
    flushSync(() =>
      root?.render(
        <>
          <WorkspaceBanner syncState="synced" saveProblem={saveProblem} />
          <div className="page-scroll" style={{ flex: 1, overflow: "auto" }}>
            <p style={{ marginBlock: 500 }}>Words</p>
          </div>
        </>,
      ),
    );
  show();
  const [page, words] = [column.querySelector(".page-scroll"), column.querySelector("p")];
  if (page) page.scrollTop = 400;
  const place = () => Math.round(words?.getBoundingClientRect().top ?? 0);
  const before = place();
  show("full");
  expect(column.querySelector(".workspace-banner")?.clientHeight).toBeGreaterThan(20);
  expect(place()).toBe(before);
  show();
  expect(place()).toBe(before);
});
