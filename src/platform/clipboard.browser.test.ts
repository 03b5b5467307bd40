/*
 * Gives copyText promised texts, with a mocked write that waits for the item's content.
 */
import { afterEach, expect, test, vi } from "vitest";
import { copyText } from "./clipboard.ts";

afterEach(() => vi.restoreAllMocks());

test("a link that is still being made is handed to the clipboard within the press", async () => {
  const write = vi.spyOn(navigator.clipboard, "write").mockImplementation(async ([item]) => {
    await item?.getType("text/plain");
  });
  let give = (_link: string) => {};
  const copying = copyText(
    new Promise((resolve) => {
      give = resolve;
    }),
  );
  // The link is still pending here, so write was called before its text existed.
  expect(write).toHaveBeenCalledOnce();
  give("https://a.test/t/1");
  expect(await copying).toBe(true);

  // The fallback awaits the same promise, so its error reaches the caller.
  const failing = Promise.reject(new Error("The server is full"));
  await expect(copyText(failing)).rejects.toThrow("The server is full");
});
