/*
 * Tests typing into something whose code is still being fetched, with real key presses in a
 * browser. A page with a textarea opens a search field through lazyPart, and each test holds the
 * promise of that part in its hands, to settle it after the typing. The text must end up in the
 * search field when the part arrives, or back in the textarea when it fails, and be dropped after
 * Escape.
 */
import { Component, type ReactNode, useEffect, useRef, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { returnFocus } from "./focus.ts";
import { lazyPart } from "./lazyPart.tsx";

let root: Root | undefined;
afterEach(() => root?.unmount());

function SearchField({ onFound }: { onFound(text: string): void }) {
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState("before");
  // Read during the first drawing, before the effect below moves the focus into the field.
  const [opener] = useState(() => document.activeElement);
  useEffect(() => {
    field.current?.focus();
    // Selects "before", so that the text handed over replaces it: the field then holds "har" and
    // not "beforehar".
    field.current?.select();
    return () => queueMicrotask(() => returnFocus(opener));
  }, [opener]);
  return (
    <input
      ref={field}
      className="search"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        onFound(text);
      }}
    />
  );
}

/**
 * A part that cannot be fetched throws while drawing. Caught here, it leaves an empty place, and
 * the textarea beside it stays.
 */
class Boundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };
  static getDerivedStateFromError = () => ({ hasFailed: true });
  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}

function Page({ Search, onFound }: { Search: typeof SearchField; onFound(text: string): void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <textarea onKeyDown={(event) => event.ctrlKey && setOpen(true)} />
      {isOpen && (
        <Boundary>
          <Search
            onFound={(text) => {
              onFound(text);
              setOpen(false);
            }}
          />
        </Boundary>
      )}
    </>
  );
}

test("what is typed while a part is being fetched goes into its field, and the focus goes back in the end", async () => {
  // Does nothing until lazyPart asks for the part, which puts the real resolver in its place.
  let arrive = () => {};
  const Search = lazyPart(
    () => new Promise<typeof SearchField>((resolve) => (arrive = () => resolve(SearchField))),
    { takesTyping: true },
  );
  const found: string[] = [];
  const place = document.body.appendChild(document.createElement("div"));
  root = createRoot(place);
  root.render(<Page Search={Search} onFound={(text) => found.push(text)} />);
  await expect.poll(() => place.querySelector("textarea")).not.toBeNull();
  const page = place.querySelector("textarea") as HTMLTextAreaElement;
  await userEvent.click(page);
  // "words" goes to the textarea, Ctrl+K opens the search, and "har" is typed before the part is
  // there.
  await userEvent.keyboard("words{Control>}k{/Control}har");
  arrive();
  await expect.poll(() => place.querySelector<HTMLInputElement>(".search")?.value).toBe("har");
  await userEvent.keyboard("bour{Enter}");
  await expect.poll(() => found).toEqual(["harbour"]);
  expect(page.value).toBe("words");
  await expect.poll(() => document.activeElement).toBe(page);
});

test.each([
  ["it cannot be fetched", "", "wordshar"],
  ["somebody pressed Escape", "{Escape}", "words"],
])("the keys go back to the page when %s", async (_, key, written) => {
  let fail = () => {};
  const Search = lazyPart(
    () => new Promise<typeof SearchField>((_resolve, reject) => (fail = () => reject(new Error("offline")))),
    { takesTyping: true },
  );
  const place = document.body.appendChild(document.createElement("div"));
  root = createRoot(place);
  root.render(<Page Search={Search} onFound={() => {}} />);
  await expect.poll(() => place.querySelector("textarea")).not.toBeNull();
  const page = place.querySelector("textarea") as HTMLTextAreaElement;
  await userEvent.click(page);
  await userEvent.keyboard(`words{Control>}k{/Control}har${key}`);
  // After Escape the fetch is left pending, so the focus must come back without any answer.
  if (!key) fail();
  await expect.poll(() => document.activeElement).toBe(page);
  // Shows where the caret is: after "wordshar" when the typed letters were given back, after
  // "words" when Escape discarded them.
  await userEvent.keyboard("!");
  expect(page.value).toBe(`${written}!`);
});
