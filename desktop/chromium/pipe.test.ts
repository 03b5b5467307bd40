/*
 * Destroying the stream from the browser must reject both a request still waiting and one sent
 * afterwards, each error naming its method.
 */
import { once } from "node:events";
import { PassThrough } from "node:stream";
import { expect, test } from "vitest";
import { Pipe } from "./pipe.ts";

test("once the browser has ended nobody waits for its answers, whenever they asked", async () => {
  const fromBrowser = new PassThrough();
  const pipe = new Pipe(new PassThrough(), fromBrowser);
  // Not awaited yet, because only the stream's closing below settles this request.
  const asked = expect(pipe.send("Page.close")).rejects.toThrow("Page.close: the browser has ended");
  fromBrowser.destroy();
  await once(fromBrowser, "close");
  await asked;
  await expect(pipe.send("Browser.close")).rejects.toThrow("Browser.close: the browser has ended");
});
