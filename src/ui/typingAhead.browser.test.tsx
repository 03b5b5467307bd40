import { useEffect, useRef, useState } from "react";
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
  const [opener] = useState(() => document.activeElement);
  useEffect(() => {
    field.current?.focus();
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

function Page({ Search, onFound }: { Search: typeof SearchField; onFound(text: string): void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <textarea onKeyDown={(event) => event.ctrlKey && setOpen(true)} />
      {isOpen && (
        <Search
          onFound={(text) => {
            onFound(text);
            setOpen(false);
          }}
        />
      )}
    </>
  );
}

test("what is typed while a part is being fetched goes into its field, and the focus goes back in the end", async () => {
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
  await userEvent.keyboard("words{Control>}k{/Control}har");
  arrive();
  await expect.poll(() => place.querySelector<HTMLInputElement>(".search")?.value).toBe("har");
  await userEvent.keyboard("bour{Enter}");
  await expect.poll(() => found).toEqual(["harbour"]);
  expect(page.value).toBe("words");
  await expect.poll(() => document.activeElement).toBe(page);
});
