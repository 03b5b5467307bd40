import { z } from "zod";
import { printInSteps } from "../../../src/ai/markdown/printInSteps.ts";
import { readableNotes } from "../../../src/ai/mcp/readableNotes.ts";
import { searchInSteps } from "../../../src/ai/mcp/searchPages.ts";
import { appendMarkdown, createMarkdownPage } from "../../../src/ai/mcp/writePages.ts";
import { findPage } from "../../../src/model/pageMap.ts";
import type { Page, Workspace } from "../../../src/model/records.ts";
import { pageAddress } from "../../documents/pageAddress.ts";
import { ApiError } from "../../frame/apiError.ts";
import type { ServerContext } from "../../frame/context.ts";
import { holdMemory, isGone, pathPart } from "../../frame/requests.ts";
import { inTurns } from "../../frame/turns.ts";
import { type PublicRoutes, readBody } from "./apiRoute.ts";
import { changeReached, type KeyAccess, readReached, requireKey } from "./keyAccess.ts";

const newPageBody = z.object({ parentId: z.string(), title: z.string(), markdown: z.string().optional() });
const appendBody = z.object({ markdown: z.string() });

/** A page that the key reaches. */
function requirePage(workspace: Workspace, id: string): Page {
  const page = findPage(workspace.pages, id);
  if (!page) throw new ApiError("not_found");
  return page;
}

function requireOpenPage(workspace: Workspace, id: string): Page {
  const page = requirePage(workspace, id);
  if (page.locked) throw new ApiError("page_locked");
  return page;
}

export function pageRoutes(server: ServerContext) {
  /** A page as lists name it. The one above it is named when the key reaches that, too. */
  const entry = ({ team }: KeyAccess, { pages }: Workspace, page: Page) => ({
    id: page.id,
    title: page.title,
    icon: page.icon,
    parentId: page.parentId && findPage(pages, page.parentId) ? page.parentId : null,
    url: pageAddress(server, team.id, page.id),
    updatedAt: page.updatedAt,
  });

  return {
    "GET /me": async (request) => {
      const access = requireKey(server, request, "read");
      const { integration, team } = access;
      const { pages } = await readReached(server, request, access);
      const connected = (JSON.parse(integration.page_ids) as string[]).flatMap(
        (id) => findPage(pages, id) ?? [],
      );
      return {
        integration: { id: integration.id, name: integration.name, canWrite: integration.can_write === 1 },
        workspace: { id: team.id, name: team.name },
        pages: connected.map(({ id, title }) => ({ id, title })),
      };
    },

    "GET /search?query=…": async (request) => {
      const access = requireKey(server, request, "read");
      const workspace = await readReached(server, request, access);
      const found = await inTurns(
        searchInSteps(workspace, request.req.query("query") ?? ""),
        isGone(request),
      );
      const pages = new Set(found.map(({ page }) => page));
      return { results: Array.from(pages, (page) => entry(access, workspace, page)) };
    },

    "GET /pages/{id}": async (request) => {
      const access = requireKey(server, request, "read");
      const workspace = await readReached(server, request, access);
      const { find, pages, titles } = readableNotes(workspace);
      const page = find(requirePage(workspace, pathPart(request, "id")).id);
      if (!page) throw new ApiError("not_found");
      return {
        ...entry(access, workspace, page),
        createdAt: page.createdAt,
        subpages: pages.filter(({ parentId }) => parentId === page.id).map(({ id }) => id),
        markdown: await inTurns(
          printInSteps(page.blocks, titles, (bytes) => holdMemory(request, bytes)),
          isGone(request),
        ),
      };
    },

    "POST /pages": async (request) => {
      const access = requireKey(server, request, "write");
      const body = await readBody(request, newPageBody);
      const { id, title } = await changeReached(server, request, access, (workspace, context) => {
        const { id: parentId } = requireOpenPage(workspace, body.parentId);
        return createMarkdownPage(workspace, { ...body, parentId }, context);
      });
      return { id, title, url: pageAddress(server, access.team.id, id) };
    },

    "POST /pages/{id}/append": async (request) => {
      const access = requireKey(server, request, "write");
      const { markdown } = await readBody(request, appendBody);
      const { id: pageId, blocks } = await changeReached(server, request, access, (workspace, context) => {
        const { id } = requireOpenPage(workspace, pathPart(request, "id"));
        return appendMarkdown(workspace, { id, markdown }, context);
      });
      return { id: pageId, added: blocks.length };
    },
  } satisfies PublicRoutes;
}
