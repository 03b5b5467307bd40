import type { ToolContext } from "../../../src/ai/tools/tool.ts";
import { Refusal } from "../../../src/model/changeGate.ts";
import { changedPageIds, copyPageMap, type PageMap } from "../../../src/model/pageMap.ts";
import type { Page, Workspace } from "../../../src/model/records.ts";
import { changeAsApp, changeWorkspace, readableSource } from "../../documents/changeWorkspace.ts";
import { asWorkspace, readDocuments } from "../../documents/readWorkspace.ts";
import { ApiError } from "../../frame/apiError.ts";
import { minute } from "../../frame/clock.ts";
import type { Request, ServerContext } from "../../frame/context.ts";
import { bearerToken, checkAgain } from "../../frame/requests.ts";
import { fingerprint } from "../../frame/secrets.ts";
import { teamPeople } from "../../teams/teamPeople.ts";
import { canWriteIn, findTeamOf, type TeamRow } from "../../teams/teamRecords.ts";
import { connectedPages, type IntegrationRow, reachesPage, workingIntegrations } from "../integrations.ts";

/** Who asks with a key, and in which workspace. */
export interface KeyAccess {
  integration: IntegrationRow;
  team: TeamRow;
}

/** The integration whose key a request carries. "write" also asks for its right and that of the key's holder. */
export function requireKey(server: ServerContext, request: Request, right: "read" | "write"): KeyAccess {
  const access = findAccess(server, request, right);
  request.set("userId", access.integration.key_holder);
  request.set("checkAgain", () => void findAccess(server, request, right));
  const { id, last_used_at } = access.integration;
  server.throttles.take("callsByApp", id);
  const now = server.clock.now();
  // Otherwise every read would be a write.
  if (now - (last_used_at ?? 0) >= minute)
    server.db.prepare("UPDATE integrations SET last_used_at = ? WHERE id = ?").run(now, id);
  return access;
}

function findAccess(server: ServerContext, request: Request, right: "read" | "write"): KeyAccess {
  const integration = server.db
    .prepare<[string], IntegrationRow>(`${workingIntegrations} WHERE key_hash = ?`)
    .get(fingerprint(bearerToken(request) ?? ""));
  const team = integration && findTeamOf(server, integration.key_holder, integration.team);
  if (!integration || !team) throw new ApiError("bad_key");
  if (right === "write") {
    if (!integration.can_write) throw new ApiError("read_only_key");
    if (!canWriteIn(team)) throw new ApiError(team.role === "viewer" ? "view_only" : "paused");
  }
  return { integration, team };
}

/** The workspace as far as a key reaches. */
function reachedPart(workspace: Workspace, integration: IntegrationRow): Workspace {
  const connected = connectedPages(integration);
  const pages: PageMap = {};
  for (const id in workspace.pages) {
    const page = workspace.pages[id];
    if (page && reachesPage(workspace.pages, connected, page)) pages[id] = page;
  }
  return { ...workspace, pages };
}

/** The whole workspace with what became of its part. */
function withPart(workspace: Workspace, part: Workspace, changed: Workspace): Workspace {
  const pages = copyPageMap(workspace.pages);
  for (const id of changedPageIds(part.pages, changed.pages)) {
    const page = changed.pages[id];
    if (page) pages[id] = page;
    else delete pages[id];
  }
  return { ...changed, pages };
}

/** Whether pages that the key does not reach would be left behind by those above them. */
function losesHidden(workspace: Workspace, part: Workspace, changed: Workspace): boolean {
  const gone = new Set(changedPageIds(part.pages, changed.pages).filter((id) => !changed.pages[id]));
  const isLost = ({ id, parentId }: Page) => !part.pages[id] && parentId !== null && gone.has(parentId);
  return gone.size > 0 && Object.values(workspace.pages).some(isLost);
}

/** What the key reaches now: pages may have been disconnected while the request was on its way. */
export async function readReached(
  server: ServerContext,
  request: Request,
  { team }: KeyAccess,
): Promise<Workspace> {
  const documents = await readDocuments(server, team.id);
  return reachedPart(asWorkspace(team, documents), findAccess(server, request, "read").integration);
}

/** Changes what the key reaches, as its integration. */
export function changeReached<Result>(
  server: ServerContext,
  request: Request,
  { integration: { id: integrationId, key_holder: userId }, team }: KeyAccess,
  change: (workspace: Workspace, context: ToolContext) => readonly [Workspace, Result],
): Promise<Result> {
  const run = (workspace: Workspace): readonly [Workspace, Result] => {
    const { integration } = findAccess(server, request, "write");
    const by = { userId: integration.key_holder, now: server.clock.now() };
    const context = { people: teamPeople(server, team.id), by };
    const reached = reachedPart(workspace, integration);
    const changed = changeAsApp(reached, (part) => change(part, context));
    if (changed instanceof Refusal)
      throw new ApiError(changed.reason === "locked" ? "page_locked" : "not_found");
    if (losesHidden(workspace, reached, changed[0])) throw new ApiError("page_locked");
    return [withPart(workspace, reached, changed[0]), changed[1]];
  };
  return changeWorkspace(server, readableSource(server, team), run, {
    userId,
    checkAgain: () => checkAgain(request),
    integrationId,
  });
}
