import { Component, type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { ArrivalsContext, useArrivals } from "./arrivals.ts";
import { fetchLazyParts, lazyPart } from "./lazyPart.tsx";

let root: Root | undefined;
afterEach(() => root?.unmount());

function place() {
  const element = document.body.appendChild(document.createElement("div"));
  root = createRoot(element);
  return { element, show: (content: ReactNode) => root?.render(content) };
}

function Counter({ name }: { name: string }) {
  const [count, setCount] = useState(0);
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {`${name} ${count}`}
    </button>
  );
}

test("a part comes when it is first shown, keeps its state, and is there at once the next time", async () => {
  let loads = 0;
  const Part = lazyPart(async () => {
    loads++;
    return Counter;
  });
  const { element, show } = place();
  show(<Part name="a" />);
  await expect.poll(() => element.textContent).toBe("a 0");
  element.querySelector("button")?.click();
  await expect.poll(() => element.textContent).toBe("a 1");
  show(<Part name="b" />);
  await expect.poll(() => element.textContent).toBe("b 1");
  show(<Part key="again" name="c" />);
  await expect.poll(() => element.textContent).toBe("c 0");
  expect(loads).toBe(1);
});

class Boundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };
  static getDerivedStateFromError = () => ({ hasFailed: true });
  override render() {
    return this.state.hasFailed ? "failed" : this.props.children;
  }
}

test("a part that could not be fetched says so, and is fetched again when it is shown anew", async () => {
  let isOnline = false;
  const Part = lazyPart(async () => {
    if (!isOnline) throw new Error("offline");
    return Counter;
  });
  const { element, show } = place();
  show(
    <Boundary key="first">
      <Part name="a" />
    </Boundary>,
  );
  await expect.poll(() => element.textContent).toBe("failed");
  isOnline = true;
  show(
    <Boundary key="second">
      <Part name="a" />
    </Boundary>,
  );
  await expect.poll(() => element.textContent).toBe("a 0");
});

test("after a failure only the styles that failed are fetched anew", async () => {
  const styles = (text: string) => `data:text/css,${encodeURIComponent(text)}`;
  const addSheet = (href: string) =>
    document.head.appendChild(Object.assign(document.createElement("link"), { rel: "stylesheet", href }));
  let isOnline = false;
  const failed = addSheet("http://127.0.0.1:9/gone.css");
  const isFailed = new Promise((resolve) => failed.addEventListener("error", resolve));
  const Part = lazyPart(async () => {
    await isFailed;
    if (!isOnline) throw new Error("offline");
    return Counter;
  });
  const { element, show } = place();
  show(
    <Boundary key="first">
      <Part name="a" />
    </Boundary>,
  );
  await expect.poll(() => element.textContent).toBe("failed");
  isOnline = true;
  const coming = addSheet(styles("body { color: black }"));
  const hasCome = new Promise((resolve) => coming.addEventListener("load", resolve));
  show(
    <Boundary key="second">
      <Part name="a" />
    </Boundary>,
  );
  await hasCome;
  await expect.poll(() => element.textContent).toBe("a 0");
  expect([coming.isConnected, failed.isConnected]).toEqual([true, false]);
});

test("what was fetched ahead is there in the first drawing", async () => {
  const Part = lazyPart(async () => Counter);
  await fetchLazyParts();
  const { element, show } = place();
  flushSync(() => show(<Part name="a" />));
  expect(element.textContent).toBe("a 0");
});

function Area({ children }: { children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null);
  const arrivals = useArrivals(area);
  return (
    <div ref={area} className="area">
      <ArrivalsContext value={arrivals}>{children}</ArrivalsContext>
    </div>
  );
}

test("an area appears when the code of everything in it has come, and by then with all of it", async () => {
  let arrive: (() => void) | undefined;
  const Inner = lazyPart(() => new Promise<typeof Counter>((resolve) => (arrive = () => resolve(Counter))));
  const Outer = lazyPart(async () => () => <Inner name="inner" />);
  const { element, show } = place();
  flushSync(() =>
    show(
      <Area>
        <p>Words</p>
        <Outer />
      </Area>,
    ),
  );
  const area = element.querySelector(".area") as HTMLElement;
  const seen: string[] = [];
  new MutationObserver(() => seen.push(`${area.style.opacity}: ${area.textContent}`)).observe(area, {
    attributes: true,
  });
  expect(area.style.opacity).toBe("0");
  await expect.poll(() => arrive).toBeDefined();
  arrive?.();
  await expect.poll(() => seen).toEqual([": Wordsinner 0"]);
});
