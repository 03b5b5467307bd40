import { z } from "zod";
import { addRowsByName, maxRowsPerCall } from "../../../src/ai/mcp/addRowsByName.ts";
import { BuildError } from "../../../src/ai/tools/tool.ts";
import { sameName } from "../../../src/ai/tools/toolRecords.ts";
import { type DatabaseEntry, indexDatabases } from "../../../src/model/databaseIndex.ts";
import type { Column, DatabaseBlock, Workspace } from "../../../src/model/records.ts";
import { ApiError } from "../../frame/apiError.ts";
import type { Request, ServerContext } from "../../frame/context.ts";
import { checkAgain, holdMemory, isGone, pathPart } from "../../frame/requests.ts";
import { inTurns } from "../../frame/turns.ts";
import { teamPeople } from "../../teams/teamPeople.ts";
import { type PublicRoutes, readBody } from "./apiRoute.ts";
import { changeReached, type KeyAccess, readReached, requireKey } from "./keyAccess.ts";
import { RowReading } from "./rowRecords.ts";
import { deleteRowsById, updateRowsById } from "./writeRows.ts";

const pageOfRows = {
  limit: z.coerce.number().int().min(1).max(100).default(50),
  cursor: z.string().nullish(),
};
const listQuery = z.object(pageOfRows);
const queryBody = z.object({
  filter: z.array(z.object({ property: z.string(), equals: z.unknown() })).optional(),
  sort: z.array(z.object({ property: z.string(), direction: z.enum(["asc", "desc"]) })).optional(),
  ...pageOfRows,
});
const newRowsBody = z.object({ rows: z.array(z.unknown()) });
const changedRowsBody = z.object({
  rows: z.array(z.object({ id: z.string(), properties: z.record(z.string(), z.unknown()) })),
});
const deletedRowsBody = z.object({ ids: z.array(z.string()) });

/** A database that the key reaches; those on rows behind the notes password are not there. */
function requireDatabase({ pages }: Workspace, id: string): DatabaseEntry {
  const entry = indexDatabases(pages).get(id);
  if (!entry || entry.isLocked) throw new ApiError("not_found");
  return entry;
}

function requireOpenDatabase(workspace: Workspace, id: string): string {
  const { pageId } = requireDatabase(workspace, id);
  if (workspace.pages[pageId]?.locked) throw new ApiError("page_locked");
  return id;
}

function requireProperty({ title, columns }: DatabaseBlock, name: string): Column {
  const found = columns.find((column) => sameName(column.name, name));
  if (found) return found;
  const names = columns.map((column) => column.name).join(", ");
  throw new BuildError(`"${title || "This database"}" has no property "${name}". Its properties: ${names}.`);
}

/** More than anybody needs; each one goes through all rows of a database. */
const mostRules = 10;

function requireFew(items: readonly unknown[], most = maxRowsPerCall, name = "rows"): void {
  if (items.length > most) throw new BuildError(`At most ${most} ${name} per call.`);
}

/*
 * A cursor names the next row, and its place for when that row is gone by then.
 */
const cursorAt = (place: number, rowId: string) => Buffer.from(`${place}:${rowId}`).toString("base64url");
function readCursor(cursor: string): [place: number, rowId: string] {
  const [, place, rowId] = /^(\d{1,9}):(.*)$/s.exec(Buffer.from(cursor, "base64url").toString()) ?? [];
  if (place === undefined || rowId === undefined) throw new ApiError("bad_request");
  return [Number(place), rowId];
}

export function databaseRoutes(server: ServerContext) {
  const findRows = async (request: Request, access: KeyAccess, wish: z.infer<typeof queryBody>) => {
    requireFew(wish.filter ?? [], mostRules, "filters");
    requireFew(wish.sort ?? [], mostRules, "sorts");
    const workspace = await readReached(server, request, access);
    const { block } = requireDatabase(workspace, pathPart(request, "id"));
    // Databases behind the notes password name no rows.
    const open = [...indexDatabases(workspace.pages)].filter(([, { isLocked }]) => !isLocked);
    const people = teamPeople(server, access.team.id);
    const reading = new RowReading(block, new Map(open), people, (bytes) => holdMemory(request, bytes));
    const withProperty = <Rule extends { property: string }>(rule: Rule) => ({
      ...rule,
      property: requireProperty(block, rule.property),
    });
    const { filter, sort, limit, cursor } = wish;
    const rows = await inTurns(
      reading.find({ filter: filter?.map(withProperty), sort: sort?.map(withProperty) }),
      isGone(request),
    );
    checkAgain(request);
    const [place, rowId] = cursor ? readCursor(cursor) : [0, ""];
    const known = rowId ? rows.findIndex(({ id }) => id === rowId) : -1;
    const start = known < 0 ? place : known;
    const next = rows[start + limit];
    return {
      rows: await inTurns(reading.records(rows.slice(start, start + limit))),
      nextCursor: next ? cursorAt(start + limit, next.id) : null,
    };
  };

  return {
    "GET /databases": async (request) => {
      const { pages } = await readReached(server, request, requireKey(server, request, "read"));
      const databases = [...indexDatabases(pages).values()].filter(({ isLocked }) => !isLocked);
      return {
        databases: databases.map(({ block, pageId }) => ({
          id: block.id,
          title: block.title,
          pageId,
          properties: block.columns.map(({ id, name, type, options }) => ({
            id,
            name,
            type,
            ...(options && { options }),
          })),
        })),
      };
    },

    "GET /databases/{id}/rows": (request) => {
      const query = listQuery.safeParse(request.req.query());
      if (!query.success) throw new ApiError("bad_request");
      return findRows(request, requireKey(server, request, "read"), query.data);
    },

    "POST /databases/{id}/query": async (request) => {
      const access = requireKey(server, request, "read");
      return findRows(request, access, await readBody(request, queryBody));
    },

    "POST /databases/{id}/rows": async (request) => {
      const access = requireKey(server, request, "write");
      const { rows } = await readBody(request, newRowsBody);
      const { rowIds, unmatched, notLinked } = await changeReached(
        server,
        request,
        access,
        (workspace, context) =>
          addRowsByName(workspace, requireOpenDatabase(workspace, pathPart(request, "id")), rows, context),
      );
      return { added: rowIds, unmatched, ...(notLinked.length > 0 && { notLinked }) };
    },

    "PATCH /databases/{id}/rows": async (request) => {
      const access = requireKey(server, request, "write");
      const { rows } = await readBody(request, changedRowsBody);
      requireFew(rows);
      return changeReached(server, request, access, (workspace, context) =>
        updateRowsById(workspace, requireOpenDatabase(workspace, pathPart(request, "id")), rows, context),
      );
    },

    "POST /databases/{id}/rows/delete": async (request) => {
      const access = requireKey(server, request, "write");
      const { ids } = await readBody(request, deletedRowsBody);
      requireFew(ids);
      return changeReached(server, request, access, (workspace, context) =>
        deleteRowsById(workspace, requireOpenDatabase(workspace, pathPart(request, "id")), ids, context),
      );
    },
  } satisfies PublicRoutes;
}
