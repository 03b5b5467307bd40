/*
 * Holds back the loading of late code by hand, so that the pointer can be released before it
 * arrives, and checks that `begin` then stays uncalled, while a press still held begins once.
 */
import { expect, test, vi } from "vitest";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { beginWithPress } from "./beginWith.ts";

test.each([true, false])(
  "a press begins nothing when its code comes after its end: %s",
  async (isReleased) => {
    let arrive = () => {};
    const code = lazyCode(() => new Promise<string>((resolve) => (arrive = () => resolve("here"))));
    const begin = vi.fn(() => () => {});
    beginWithPress(code, begin);
    if (isReleased) window.dispatchEvent(new PointerEvent("pointerup"));
    arrive();
    await code.fetch();
    await vi.waitFor(() => expect(code.part).toBe("here"));
    expect(begin).toHaveBeenCalledTimes(isReleased ? 0 : 1);
  },
);
