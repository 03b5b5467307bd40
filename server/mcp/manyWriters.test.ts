/*
 * Sets four writers loose on one team server at once: an app through tool calls, an integration
 * through the HTTP API, and two people who sync whole pages against a base version. They share
 * three arrays in which they note the texts, row ids and page ids they send. Both pages must be
 * stored before the writers start, because all four append to the first and add rows to the
 * database on the second. Once all have ended, the stored pages are held against the arrays.
 */
import { expect, test } from "vitest";
import { spokenForm } from "../../src/api/contract/spokenForm.ts";
import { createColumn, createDatabase, createRow } from "../../src/model/constructors.ts";
import { databasesIn } from "../../src/model/databaseIndex.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import { linkedPageIds } from "../../src/model/pageRules.ts";
import type { Block, DatabaseBlock, Page } from "../../src/model/records.ts";
import { addIntegration, page, storedPage, storePages } from "../integrations/integrationFixture.ts";
import { startTeamServer, testTeamId } from "../sync/teamFixture.ts";

/**
 * Kept as an object because stored cells are keyed by the column's id, while the app and the
 * integration name the column by its title.
 */
const name = createColumn("Name", "text");
const database: DatabaseBlock = { ...createDatabase("Tasks", [name], "table"), id: "database_tasks" };

test("two apps and two people write at once: nothing is lost, and nothing stands there twice", async () => {
  const server = await startTeamServer();
  try {
    storePages(server, [page("notes"), page("tasks", { parentId: "notes", blocks: [database] })]);
    // The key is given the parent page alone. The database lies on its child page, so the row
    // calls below also need access to reach downwards.
    const key = await addIntegration(server, { pageIds: ["notes"] });
    const { url } = (await server.ask("admin", "POST", "/api/mcp-token")).body;
    const texts: string[] = [];
    const rowIds: string[] = [];
    const pageIds: string[] = [];

    const callTool = async (tool: string, args: object) => {
      const params = { name: tool, arguments: args };
      const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method: "tools/call", params });
      const { result } = (await (await fetch(url, { method: "POST", body })).json()) as {
        // biome-ignore lint/suspicious/noExplicitAny: answers of every form
        result: { structuredContent: any; isError?: true };
      };
      // A failed tool still answers with an ordinary result, so without this check a lost write
      // would show up only in the counts at the end.
      expect(result.isError).toBeUndefined();
      return result.structuredContent;
    };
    const app = async () => {
      for (let round = 0; round < 12; round++) {
        texts.push(`app ${round}`);
        await callTool("append_to_page", { id: "notes", markdown: `app ${round}` });
        // An empty row counts as a row too, so each round yields two ids.
        rowIds.push(
          ...(await callTool("add_rows", { databaseId: database.id, rows: [{ Name: "a" }, {}] })).rowIds,
        );
        const made = await callTool("create_page", {
          workspaceId: testTeamId,
          parentId: "notes",
          title: "by app",
        });
        // Tools answer with workspace and page id joined by a slash; links and stored pages use
        // the second part alone.
        pageIds.push(made.id.split("/")[1]);
      }
    };
    const integration = async () => {
      for (let round = 0; round < 12; round++) {
        texts.push(`integration ${round}`);
        await key.post("/api/v1/pages/notes/append", { markdown: `integration ${round}` });
        const { added } = (await key.post(`/api/v1/databases/${database.id}/rows`, { rows: [{ Name: "i" }] }))
          .body;
        rowIds.push(...added);
        const changed = await key.patch(`/api/v1/databases/${database.id}/rows`, {
          rows: [{ id: added[0], properties: { Name: "changed" } }],
        });
        expect(changed.body.updated).toEqual(added);
      }
    };
    /** Reads and writes as a device does: what comes too late is done again on the newest. */
    const person = async (who: "owner" | "member") => {
      const change = async (id: string, edit: (old: Page) => Page) => {
        for (;;) {
          // Version and page are read with no await in between, so they belong to the same state.
          const version = server.context.db
            .prepare<[string], number>("SELECT version FROM docs WHERE doc_id = ?")
            .pluck()
            .get(id);
          const changes = [{ kind: "page", id, baseVersion: version, page: edit(storedPage(server, id)) }];
          const { body } = await server.ask(who, "POST", `sync?form=${spokenForm}`, { changes });
          // Any other status starts the loop again, which runs the edit afresh on the newest page
          // instead of sending the old result.
          if (body.results[0].status === "ok") return;
        }
      };
      for (let round = 0; round < 12; round++) {
        const text = `${who} ${round}`;
        texts.push(text);
        await change("notes", (old) => ({ ...old, blocks: [...old.blocks, createBlock("paragraph", text)] }));
        await change("tasks", (old) => {
          // The new row goes into the database that is passed in, so a copy takes it and the page
          // just read stays as it was.
          const latest = structuredClone(old.blocks[0]) as DatabaseBlock;
          // Runs once per try, so ids of refused tries stay in the list. That is why the check
          // below goes from stored rows to this list and not back.
          rowIds.push(createRow(latest, { [name.id]: who }).id);
          return { ...old, blocks: [latest] };
        });
      }
    };
    await Promise.all([app(), integration(), person("owner"), person("member")]);

    const { blocks } = storedPage(server, "notes");
    const written = blocks.flatMap((block: Block) => ("content" in block ? [block.content] : []));
    // The order among the writers is open, so both sides are sorted. 4 writers times 12 rounds
    // make 48 texts, and a text written twice would break the equality.
    expect(written.toSorted()).toEqual(texts.toSorted());
    expect(new Set(blocks.map(({ id }) => id)).size).toBe(blocks.length);
    expect([...linkedPageIds(blocks)].toSorted()).toEqual(pageIds.toSorted());
    for (const id of pageIds) expect(storedPage(server, id).parentId).toBe("notes");

    const [stored] = databasesIn(storedPage(server, "tasks").blocks);
    const kept = new Set(stored?.rows.map(({ id }) => id));
    expect(kept.size).toBe(stored?.rows.length);
    // A person's row that came too late was made anew.
    for (const row of stored?.rows ?? []) expect(rowIds).toContain(row.id);
    expect(stored?.rows.filter((row) => row.cells[name.id] === "changed")).toHaveLength(12);
    // Per round the app adds 2 rows, the integration 1 and the two people 1 each: 12 times 5 is
    // 60.
    expect(stored?.rows).toHaveLength(12 * (2 + 1 + 1 + 1));
    // Writers that counted on from the same old state would hand out the same number twice.
    const numbers = stored?.rows.map(({ number }) => number);
    expect(new Set(numbers).size).toBe(numbers?.length);
  } finally {
    await server.stop();
  }
});
