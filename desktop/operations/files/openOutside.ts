/*
 * Opens addresses in the person's own programs and runs a sign-in that finishes in their browser.
 * The sign-in listens on a local port, opens the server's start address with that port added, and
 * settles when the browser returns or when it is cancelled, expires or fails to open. The windows
 * share one waiting sign-in through `endWaiting`, so a new one cancels the one before.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { outsideAddress } from "../forms.ts";
import type { Host, HostRoom, OutsideOperations } from "../hostOperations.ts";

type SignIn = { code?: string; error?: string };

const longestSignIn = 5 * 60_000;
const farewell = `<!doctype html><meta charset="utf-8"><title>Ruvel</title>
<body style="font: 18px system-ui; text-align: center; margin-top: 20vh">
<p>You can go back to Ruvel.</p><p lang="ar" dir="rtl">يمكنك العودة إلى Ruvel.</p>`;

/** The server's way into a sign-in with Google; null for any other address. */
function startOf(address: unknown, server: string | null): URL | null {
  if (typeof address !== "string" || !server || !URL.canParse(address) || !URL.canParse(server)) return null;
  const start = new URL(address);
  // An origin is scheme, host and port together, so the same path on another port does not count.
  const isRight = start.origin === new URL(server).origin && start.pathname === "/api/auth/google/start";
  return isRight ? start : null;
}

/** What lies outside the interface: addresses in the person's own programs, and the sign-in with Google there. */
export function openOutside({ system }: Host): HostRoom<OutsideOperations> {
  /** Ends the sign-in that is waiting. */
  let endWaiting: (answer: SignIn) => void = () => {};

  /** Listens for the one return of the person's browser. */
  function waitForReturn(): { listener: Server; answer: Promise<SignIn> } {
    const listener = createServer((request, response) => {
      const { pathname, searchParams } = new URL(request.url ?? "/", "http://127.0.0.1");
      const [code, error] = [searchParams.get("google"), searchParams.get("google_error")];
      // Other requests, such as one for `/favicon.ico`, leave the sign-in waiting.
      if (request.method !== "GET" || pathname !== "/" || (code === null && error === null)) {
        response.writeHead(404).end();
        return;
      }
      // Ending the sign-in closes the listener, so this waits until the page is handed over.
      // `?google=abc` gives `{ code: "abc" }`, and a code wins over an error.
      response
        .writeHead(200, { "Content-Type": "text/html; charset=utf-8", Connection: "close" })
        .end(farewell, () => endWaiting(code === null ? { error: error ?? "failed" } : { code }));
    });
    const answer = new Promise<SignIn>((resolve) => {
      const timer = setTimeout(() => endWaiting({ error: "expired" }), longestSignIn);
      // This runs while the promise is being made, so `endWaiting` already belongs to this sign-in
      // when `waitForReturn` returns.
      endWaiting = (result) => {
        clearTimeout(timer);
        listener.close();
        resolve(result);
      };
    });
    return { listener, answer };
  }

  return {
    connect: (window) => ({
      async openExternal(given) {
        const address = outsideAddress(given);
        if (!address) return { ok: false };
        await system.openAddress(address);
        return { ok: true };
      },
      async googleSignIn(startAddress) {
        const start = startOf(startAddress, await window.server());
        if (!start) return { error: "failed" };
        endWaiting({ error: "cancelled" });
        const { listener, answer } = waitForReturn();
        // Held separately, because `endWaiting` may belong to a later sign-in by the time this
        // window closes.
        const end = endWaiting;
        window.closed.addEventListener("abort", () => end({ error: "closed" }));
        // Port 0 lets the system choose a free one. Without `close`, a sign-in that ended before
        // it listened would hang here; `address()` is then null and the answer already settled.
        await new Promise<void>((resolve) => {
          listener.once("close", resolve).listen(0, "127.0.0.1", resolve);
        });
        const address = listener.address() as AddressInfo | null;
        if (!address) return answer;
        start.searchParams.set("port", String(address.port));
        await system.openAddress(start.href).catch(() => endWaiting({ error: "failed" }));
        return answer;
      },
      googleSignInCancel: async () => endWaiting({ error: "cancelled" }),
    }),
  };
}
