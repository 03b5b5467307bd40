import { PrecacheController } from "workbox-precaching";
import { NavigationRoute, registerRoute } from "workbox-routing";
import { openVersions } from "./openVersions.ts";

/*
 * The service worker by which Ruvel opens without a connection: it keeps the built interface in the browser, each
 * version as a whole. `scripts/interfaceWorker.ts` builds it by itself and puts the list of files in.
 */

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface InstallEvent extends WorkerEvent {
  /** Newer browsers need not wake the worker for what it never answers. */
  addRoutes?(routes: { condition: { urlPattern: { pathname: string } }; source: "network" }[]): Promise<void>;
}

interface FetchEvent extends WorkerEvent {
  /** The tab that asks, and the one that a start page opens. */
  clientId: string;
  resultingClientId: string;
}

interface WorkerScope {
  registration: {
    installing: unknown;
    waiting: unknown;
    navigationPreload?: { disable(): Promise<void> };
  };
  clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener(type: "install", listener: (event: InstallEvent) => void): void;
  addEventListener(type: "activate" | "message", listener: (event: WorkerEvent) => void): void;
}

declare const keptFiles: { url: string; revision: string | null }[];

const worker = self as unknown as WorkerScope;
/** Somebody who waits longer for the server goes on with what the browser has. */
const longestWait = 3000;
/** The notes come first: on a full device nothing is kept. */
const leastRoom = 100 * 1024 * 1024;

const isKept = (address: string) => files.getCacheKeyForURL(address) !== undefined;

/** The server may have got the next version since this worker was fetched, or a proxy may want a sign-in first. */
async function isOwnStartPage(answer: Response): Promise<boolean> {
  const [, script] = /<script type="module"[^>]* src="([^"]+)"/.exec(await answer.text()) ?? [];
  return script !== undefined && isKept(script);
}

/** What the type of a file's content says, by the ending of its name. */
const typeWords: Record<string, string> = {
  js: "javascript",
  css: "css",
  json: "json",
  svg: "image/",
  png: "image/",
  webp: "image/",
};

/** What stands between here and the server may answer everything with a page of its own. */
function hasItsType(path: string, { headers }: Response): boolean {
  const type = headers.get("content-type") ?? "";
  const [ending = ""] = /\w+$/.exec(path) ?? [];
  return !type.includes("html") && type.includes(typeWords[ending] ?? "");
}

async function ifOurs(request: Request, answer: Response): Promise<Response | null> {
  const { pathname } = new URL(request.url);
  const isOurs = pathname === "/" ? await isOwnStartPage(answer.clone()) : hasItsType(pathname, answer);
  return answer.ok && isOurs ? answer : null;
}

const files = new PrecacheController({
  plugins: [
    {
      // The browser may hold on to what something on the way answered under the name of a file.
      fetchDidSucceed: async ({ request, response }) =>
        (await ifOurs(request, response)) ?? fetch(request, { cache: "reload" }),
      cacheWillUpdate: ({ request, response }) => ifOurs(request, response),
      // Older versions of this worker kept such pages as scripts.
      cachedResponseWillBeUsed: async ({ request, cachedResponse }) =>
        cachedResponse ? ifOurs(request, cachedResponse) : null,
    },
  ],
});
files.addToCacheList(keptFiles);

worker.addEventListener("install", (event) => {
  const install = async () => {
    await event.addRoutes?.([{ condition: { urlPattern: { pathname: "/api/*" } }, source: "network" }]);
    // Browsers that cannot tell have room as long as nothing fails.
    const { quota = Number.POSITIVE_INFINITY, usage = 0 } = (await navigator.storage?.estimate?.()) ?? {};
    if (quota - usage < leastRoom) throw new Error("There is no room to keep the interface");
    await files.install(event as never);
    await worker.skipWaiting();
  };
  event.waitUntil(install());
});

worker.addEventListener("activate", (event) => {
  // Where a request that was sent ahead fails, some browsers end the navigation, whatever is answered here. They
  // remember that an older version asked for such requests.
  const begin = () => Promise.all([worker.registration.navigationPreload?.disable(), worker.clients.claim()]);
  event.waitUntil(begin());
});

/** Each tab says when its first screen stands: then there is time, and tabs with older versions may have ended. */
worker.addEventListener("message", (event) => event.waitUntil(forgetOldFiles(event)));

/** Tabs with another version may need files that the server has no longer. */
async function forgetOldFiles(event: WorkerEvent): Promise<void> {
  const { installing, waiting } = worker.registration;
  if (!installing && !waiting && (await openVersions()).every(isKept)) await files.activate(event as never);
}

/** What the server answers; nothing when nobody does, or only a proxy in front of it. */
async function askServer(request: Request): Promise<Response | undefined> {
  try {
    const answer = await fetch(request);
    return answer.status >= 502 && answer.status <= 504 ? undefined : answer;
  } catch {
    return undefined;
  }
}

/** Tabs that began with what is kept here, and go on with it. */
const keptTabs = new Set<string>();

/** The start page comes from the server, and in its absence from the last version that was kept whole. */
async function startPage(event: FetchEvent, request: Request): Promise<Response> {
  const asked = askServer(request);
  const tooLate = new Promise<undefined>((resolve) => setTimeout(resolve, longestWait));
  const answer = await Promise.race([asked, tooLate]);
  if (answer) return answer;
  keptTabs.add(event.resultingClientId);
  return (await files.matchPrecache("/")) ?? (await asked) ?? Response.error();
}

/** Of a file without a hash in its name the server may have a newer one, for a newer start page. */
const hasRevisions = (path: string) => files.getCacheKeyForURL(path)?.endsWith(path) === false;

async function builtFile(event: FetchEvent, request: Request, { pathname, search }: URL): Promise<Response> {
  const answer =
    hasRevisions(pathname) && !keptTabs.has(event.clientId) ? await askServer(request) : undefined;
  // Add-ons ask for their first script with a query.
  const plain = search ? new Request(pathname, request) : request;
  if (answer && hasItsType(pathname, answer)) return answer;
  return files.strategy.handle({ event: event as never, request: plain });
}

registerRoute(
  new NavigationRoute(({ event, request }) => startPage(event as unknown as FetchEvent, request), {
    allowlist: [/^\/(page\/[^/?]+\/?|oauth\/authorize)?(\?|$)/],
  }),
);

// Those of older versions are here, too, for tabs that still run them.
registerRoute(
  ({ url: { pathname }, sameOrigin }) =>
    sameOrigin && (/^\/(assets|bundled-addons)\//.test(pathname) || (pathname !== "/" && isKept(pathname))),
  ({ event, request, url }) => builtFile(event as unknown as FetchEvent, request, url),
);
