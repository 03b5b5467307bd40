import { z } from "zod";
import { bodyLimits, hashPattern } from "../../src/api/contract/limits.ts";
import type { Id } from "../../src/api/contract/records.ts";
import type { SharedEntry, SharedPageRecord, SharedSave } from "../../src/api/contract/sharing.ts";
import type { Page } from "../../src/model/records.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { changeDocuments, type DocumentChange } from "../documents/changeDocuments.ts";
import { parsePage } from "../documents/parsePage.ts";
import { answerFile } from "../files/filesRoom.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { FairLine } from "../frame/fairLine.ts";
import { answerText, checkAgain, holdMemory, holdValues, pathPart, readJson } from "../frame/requests.ts";
import { inTurns } from "../frame/turns.ts";
import { readPageText } from "../sync/pageHeads.ts";
import { pushOrigin } from "../sync/syncRoom.ts";
import { piecesForStrangers } from "../templates/withoutPrivateParts.ts";
import { joinGuestPage, pageForGuests, saysTheSame } from "./guestPage.ts";
import { findLivePage, type Guest, requireGuest, sharedWith } from "./guests.ts";
import { peopleNamedIn } from "./namedPeople.ts";

const saveBody = z.object({
  page: z.looseObject({ title: z.string(), blocks: z.array(z.unknown()) }),
  baseVersion: z.int().nonnegative(),
  origin: pushOrigin.optional(),
});

/** Pages can be megabytes long, and each of their pictures asks for them, too: a few are read at a time. */
const readings = new FairLine(4, 1000);
const inLine = <Result>({ env }: Request, { user }: Guest, read: () => Promise<Result>): Promise<Result> =>
  readings.run({ groups: [user.id], isGone: () => env.outgoing.destroyed }, read);

/** What people outside a workspace do with the pages that it shares with them. */
export function addSharedPagesRoutes(app: App, server: ServerContext): void {
  const address = "/api/shared/:teamId/:pageId";

  app.get("/api/shared", async (request) => {
    const { user } = requirePerson(server, request);
    const pages: SharedEntry[] = [];
    for (const { team, page } of sharedWith(server, user)) {
      const live = await findLivePage(server, team, page);
      if (!live) continue;
      const { title, icon } = live.page;
      pages.push({ teamId: team, teamName: live.team.name, pageId: page, title, icon });
    }
    return request.json({ pages });
  });

  app.get(address, async (request) => {
    const guest = await requireGuest(server, request);
    const { team, role, page } = guest;
    // Guests ask every few seconds: mostly nothing has changed.
    const etag = `"${page.version}-${role}"`;
    const headers = { ETag: etag, "Cache-Control": "private, no-cache" };
    if (request.req.header("if-none-match") === etag) return request.body(null, 304, headers);
    return inLine(request, guest, async () => {
      const { version, pushes, pieces } = await readForGuests(server, guest);
      const people = await peopleNamedIn(server, guest, pieces);
      const rest = { version, teamName: team.name, role, people };
      const end = `,"pushes":${pushes ?? "[]"},${JSON.stringify(rest).slice(1)}`;
      return answerText(request, [Buffer.from('{"page":'), ...pieces, Buffer.from(end)], { headers });
    });
  });

  app.post(address, async (request) => {
    const { team, user } = await requireWritingGuest(server, request);
    const sent = await readJson(request, saveBody, bodyLimits.sharedPage);
    return request.json(await savePage(server, request, { teamId: team.id, userId: user.id }, sent));
  });

  app.get(`${address}/files/:hash`, async (request) => {
    const guest = await requireGuest(server, request);
    const hash = pathPart(request, "hash");
    const isNamed = await inLine(request, guest, async () => {
      const { pieces } = await readForGuests(server, guest);
      return hashPattern.test(hash) && pieces.some((piece) => piece.includes(hash));
    });
    if (!isNamed) throw new ApiError("no_file");
    return answerFile(server, request, guest.team.id, hash);
  });
}

async function requireWritingGuest(server: ServerContext, request: Request): Promise<Guest> {
  const guest = await requireGuest(server, request);
  if (guest.role === "view") throw new ApiError("view_only");
  return guest;
}

async function readForGuests({ db }: ServerContext, { team, page }: Guest) {
  const stored = readPageText(db, team.id, page.id);
  if (!stored) throw new ApiError("share_gone");
  return {
    ...stored,
    pieces: await inTurns(piecesForStrangers(stored.text, { isGuest: true })),
  };
}

/** Stores what a guest may change, unless somebody was faster: then the guest's device merges and tries again. */
function savePage(
  server: ServerContext,
  request: Request,
  { teamId, userId }: { teamId: Id; userId: Id },
  { baseVersion, origin, page }: z.infer<typeof saveBody>,
): Promise<SharedSave> {
  const sent = page as unknown as Page;
  const change = async (): Promise<DocumentChange<SharedSave>> => {
    // The page may have got the notes password, or its workspace a pause, since the request began.
    const {
      user,
      role,
      page: { id },
    } = await requireWritingGuest(server, request);
    const stored = readPageText(server.db, teamId, id);
    if (!stored) throw new ApiError("share_gone");
    const { version } = stored;
    holdMemory(request, stored.text.length);
    const before = (await inTurns(parsePage(stored.text, holdValues(request)))) as Page;
    if (version > baseVersion) {
      const pushes = JSON.parse(stored.pushes ?? "[]") as SharedPageRecord["pushes"];
      const conflict = { status: "conflict", version, page: pageForGuests(before), pushes } as const;
      return { documents: [], result: conflict };
    }
    const next = joinGuestPage(before, sent, user, role, server.clock.now());
    if (saysTheSame(before, next)) return { documents: [], result: { status: "ok", version } };

    // What the guest sees differs from what the page became: the version after the one they know shows it.
    const skippedVersions = saysTheSame(pageForGuests(next), sent) ? 0 : 1;
    return {
      documents: [{ kind: "page", id, version, skippedVersions, page: next, before }],
      result: { status: "ok", version: version + 1 },
    };
  };
  return changeDocuments(server, teamId, change, { userId, origin, checkAgain: () => checkAgain(request) });
}
