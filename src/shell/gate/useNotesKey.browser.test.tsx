import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { importNotesKey } from "../../api/sealing.ts";
import { forgetNotesKeys, rememberNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import { useNotesKey } from "./useNotesKey.ts";

function Probe({ hasCopy }: { hasCopy: boolean }) {
  const { isLookedUp, key } = useNotesKey("usr_1", hasCopy);
  return isLookedUp && (key ? "open" : "locked");
}

test("a copy in the cloud that begins anew asks for the notes password, whatever this device remembers", async () => {
  await rememberNotesKey("usr_1", await importNotesKey(new Uint8Array(32)));
  const place = document.createElement("div");
  const root = createRoot(place);
  const show = (hasCopy: boolean) => flushSync(() => root.render(<Probe hasCopy={hasCopy} />));
  show(true);
  await expect.poll(() => place.textContent).toBe("open");
  show(false);
  show(true);
  expect(place.textContent).toBe("locked");
  root.unmount();
  forgetNotesKeys();
});
