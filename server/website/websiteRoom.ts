import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { compress } from "hono/compress";
import type { ServerConfig } from "../../src/api/contract/records.ts";
import { areSignupsOpen } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Room, ServerContext } from "../frame/context.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { pathInside } from "../frame/fileTypes.ts";
import { findRestores } from "../teams/renumbering.ts";
import { cacheHeaders, guideHeaders, interfaceHeaders, startHeaders } from "./interfaceHeaders.ts";
import { escapeHtml, googleDonePage, notFoundPage } from "./smallPages.ts";

const htmlType = "text/html; charset=utf-8";
/** The interface, its files and the pages around it, and what it asks about this server. */
export const websiteRoom: Room = {
  addRoutes(app, server) {
    addConfiguration(app, server);
    addDownloads(app, server);
    addPages(app, server);
    addBuiltFiles(app, server);
  },
};

function addConfiguration(app: App, server: ServerContext): void {
  const { db, log, settings, version } = server;
  app.get("/api/config", (request) => {
    // Watchers ask here whether the server works.
    try {
      // An empty table is fine here, as `get()` then gives undefined. Only a database that cannot
      // answer throws, and the watcher gets an error in place of the configuration.
      db.prepare("SELECT 1 FROM users LIMIT 1").get();
    } catch (error) {
      log.failure("the database", error);
      throw new ApiError("busy");
    }
    const restores = findRestores(db);
    // Spreading `null` or `false` adds nothing, so a member that does not hold is missing rather
    // than false. `search` goes the other way: it is written only as false, when there is a hosted
    // agent without search.
    const answer: ServerConfig = {
      appName: "Ruvel",
      version,
      signupsEnabled: areSignupsOpen(server),
      googleSignIn: settings.google !== null,
      emailEnabled: server.mails.isOn,
      ...(settings.ai && { agent: { hosted: true, ...(!settings.ai.search && { search: false }) } }),
      ...(settings.speech && { voice: { hosted: true } }),
      ...(existsSync(join(settings.dataFolder, "downloads/windows.exe")) && { windowsApp: true }),
      ...(restores.length > 0 && { restores }),
    };
    return request.json(answer);
  });
  app.get("/api/app/android", (request) => {
    const hasPackage = existsSync(join(settings.dataFolder, "downloads/android.apk"));
    // Both are needed, so that no version is told while there is no package to fetch.
    if (!settings.androidVersion || !hasPackage) throw new ApiError("not_found");
    return request.json({ version: settings.androidVersion });
  });
}

function addDownloads(app: App, { settings }: ServerContext): void {
  // The key ends the address, and the pair is the file in the folder and the name it is saved
  // under: `/download/android` sends `android.apk` as `Ruvel.apk`.
  const installers = {
    windows: ["windows.exe", "Ruvel.exe"],
    android: ["android.apk", "Ruvel.apk"],
  } as const;
  for (const [system, [file, name]] of Object.entries(installers)) {
    app.get(`/download/${system}`, async (request) => {
      const headers = {
        "Content-Type": "application/octet-stream",
        "Content-Disposition": `attachment; filename="${name}"`,
        "Cache-Control": "no-cache",
      };
      const answer = await fileAnswer(request, join(settings.dataFolder, "downloads", file), headers);
      return answer ?? notFoundPage();
    });
  }
  app.get("/.well-known/*", async (request) => {
    const path = request.req.path.slice("/.well-known/".length);
    const headers = { "Content-Type": "application/json", "Cache-Control": "public, max-age=3600" };
    const file = pathInside(join(settings.dataFolder, "well-known"), path);
    // A name without an ending, such as `apple-app-site-association`, does not show its type, so
    // it is sent as JSON. One like `assetlinks.json` goes without these headers.
    return (await fileAnswer(request, file, /\.\w+$/.test(path) ? {} : headers)) ?? notFoundPage();
  });
}

function addPages(app: App, { settings }: ServerContext): void {
  const startPage = async () => {
    // Read for each request, so the hash that `startHeaders` puts into the policy is that of the
    // very text being sent.
    const page = await readFile(join(settings.webFolder, "index.html"), "utf8").catch(() => null);
    if (page === null) return notFoundPage();
    return new Response(page, { headers: { ...startHeaders(page), "Content-Type": htmlType } });
  };
  for (const address of ["/", "/page/:id", "/page/:id/", "/oauth/authorize"]) app.get(address, startPage);

  // `||` rather than `??`, so that an empty operator also gives way to the host.
  const operator = settings.operator || new URL(settings.publicUrl).host;
  for (const name of ["terms", "privacy", "download"]) {
    app.get(`/${name}`, async () => {
      const page = await readFile(join(settings.webFolder, `${name}.html`), "utf8").catch(() => null);
      if (page === null) return notFoundPage();
      // The replacement is a function because in a plain string `$&` and the like have a meaning
      // of their own, and an operator's name may hold a dollar sign.
      return new Response(
        page.replaceAll("{{operator}}", () => escapeHtml(operator)),
        { headers: { ...interfaceHeaders, "Content-Type": htmlType } },
      );
    });
  }

  app.get("/auth/google/done", (request) => {
    // Only path and query are passed on, so the button leads to this same address again, with all
    // that the sign-in brought along.
    const { pathname, search } = new URL(request.req.url);
    return googleDonePage(request.req.query("lang") === "ar" ? "ar" : "en", pathname + search);
  });
}

function addBuiltFiles(app: App, { settings }: ServerContext): void {
  // The guide's pages name their neighbours relative to the folder.
  for (const address of ["/guide", "/guide/ar"]) {
    // Without the last slash, a link to `a.html` on `/guide/ar` would lead to `/guide/a.html`. The
    // query is kept.
    app.get(address, (request) => request.redirect(`${address}/${new URL(request.req.url).search}`, 301));
  }
  app.get("/guide/*", compress(), async (request) => {
    // `/guide/ar/` becomes `/guide/ar/index.html`. The path keeps its `/guide`, so the files lie
    // in a folder of that name in `webFolder`.
    const path = request.req.path.replace(/\/$/, "/index.html");
    return (await fileAnswer(request, pathInside(settings.webFolder, path), guideHeaders)) ?? notFoundPage();
  });
  app.get("/*", compress(), async (request, next) => {
    const { path } = request.req;
    // Pages have addresses of their own, with headers that other files lack.
    if (path.startsWith("/api/") || /\.html$/i.test(path)) return next();
    const file = pathInside(settings.webFolder, path);
    return (await fileAnswer(request, file, cacheHeaders(path))) ?? notFoundPage();
  });
}
