/*
 * Checks two things that matter before a page goes public: the warning about filtered rows, and
 * that names of locked pages do not reach the published HTML. Both tests build a small workspace
 * in memory; the second picks the pages with publishablePages and then renders them with
 * preparePublishedPages.
 */
import { expect, test } from "vitest";
import { createColumn, createDatabase, createRow } from "../../model/constructors.ts";
import type { Block, FilterRule } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { publishesHiddenRows } from "./hiddenRows.ts";
import { preparePublishedPages, publishablePages } from "./publishedPages.ts";

test("whoever publishes rows that a filter hides is told before", () => {
  const status = createColumn("Status", "text");
  const clients = createDatabase("Clients", [status], "table");
  clients.rows = ["open", "open", "lost"].map((text) => createRow(clients, { [status.id]: text }));
  const told = (filters: FilterRule[]) => {
    const { pages } = workspace([page("home", [{ ...clients, filters }])]);
    return publishesHiddenRows(Object.values(pages), pages);
  };
  const rule = (value: string) => ({ id: "f", columnId: status.id, operator: "is_not", value }) as FilterRule;
  // No row has the status "won", so that filter hides nothing and no warning is due. "lost" drops
  // one of three rows.
  expect([told([]), told([rule("won")]), told([rule("lost")])]).toEqual([false, false, true]);
});

test("readers learn nothing of pages behind the notes password, not even their names", async () => {
  const link = (pageId: string): Block => ({ id: `to-${pageId}`, type: "page", pageId });
  const text = paragraph(
    "p",
    "See @[page:vault|Salaries], @[page:below|Bonus], @[page:thrown|Layoffs] and @[page:other|Plans]",
  );
  // "below" has no lock of its own but lies under the locked "vault", so it must stay hidden too.
  // "other" is not under "home" and not locked: it is not published, yet its name may appear.
  const { pages } = workspace([
    page("home", [text, ...["vault", "below", "open", "other"].map(link)]),
    page("vault", [], { parentId: "home", title: "Salaries", passwordLocked: true }),
    page("below", [], { parentId: "vault", title: "Bonus" }),
    page("open", [], { parentId: "home", title: "Team" }),
    page("other", [], { title: "Plans" }),
  ]);
  // Exists only in the trash, so its lock can be found only through the trash list passed below.
  const thrown = page("thrown", [], { title: "Layoffs", passwordLocked: true });
  const chosen = publishablePages(pages, "home");
  expect(chosen.map(({ id }) => id)).toEqual(["home", "open"]);
  const [home] = await preparePublishedPages(chosen, {
    pages,
    trash: [{ page: thrown, descendants: [], rootIndex: 0, trashedAt: 1 }],
    // Pages that are not published get no address, so "Plans" appears as plain text while "open"
    // becomes a link.
    addressOf: (id) => (chosen.some((one) => one.id === id) ? `./${id}` : undefined),
    wantsPreview: () => false,
  });
  expect(home?.html).not.toMatch(/Salaries|Bonus|Layoffs/);
  expect(home?.html).toContain("See Locked, Locked, Locked and Plans");
  expect(home?.html).toContain('href="./open"');
  expect(home?.html).toContain("<p>Plans</p>");
});
