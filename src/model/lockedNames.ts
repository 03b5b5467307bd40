import { localize } from "../i18n/localize.ts";
import { mapInnerLists } from "./blocks/blockWalk.ts";
import { databasesIn } from "./databaseIndex.ts";
import { mapShared } from "./mapShared.ts";
import { mapJsonStrings } from "./media/jsonStrings.ts";
import { isPasswordLocked } from "./pageRules.ts";
import type { Block, Page, Workspace } from "./records.ts";
import {
  mentionChipPattern,
  pageMentionToken,
  parseMentionChip,
  rowMentionToken,
} from "./text/mentionChips.ts";

/** The ids of pages behind the notes password, of the databases on them and of the rows in these. */
export function lockedIds({ pages, trash }: Pick<Workspace, "pages" | "trash">): ReadonlySet<string> {
  const ids = new Set<string>();
  const addDatabases = (blocks: readonly Block[]) => {
    for (const { id, rows } of databasesIn(blocks))
      for (const one of [id, ...rows.map((row) => row.id)]) ids.add(one);
  };
  const thrown = trash.flatMap(({ page, descendants }) => [page, ...descendants]);
  const all = { ...Object.fromEntries(thrown.map((page) => [page.id, page])), ...pages };
  for (const page of Object.values(all)) {
    if (isPasswordLocked(all, page)) {
      ids.add(page.id);
      addDatabases(page.blocks);
    } else
      for (const { rows } of databasesIn(page.blocks))
        for (const row of rows) if (row.passwordLocked) addDatabases(row.blocks ?? []);
  }
  return ids;
}

/** Pages as others may read them: their mentions and tiles name nothing of what is locked. */
export function withoutLockedNames(pages: readonly Page[], locked: ReadonlySet<string>): readonly Page[] {
  if (locked.size === 0) return pages;
  const hideName = (token: string) => {
    const chip = parseMentionChip(token);
    if ((chip?.kind !== "page" && chip?.kind !== "row") || !locked.has(chip.id)) return token;
    return (chip.kind === "page" ? pageMentionToken : rowMentionToken)(chip.id, localize("Locked"));
  };
  const isNamed = (data: unknown) => {
    let isFound = false;
    mapJsonStrings(data, (text) => {
      isFound ||= locked.has(text);
      return text;
    });
    return isFound;
  };
  // A tile is called after what it shows, as that was before the lock.
  const withoutTileNames = (blocks: Block[]): Block[] =>
    mapShared(blocks, (block) =>
      block.type === "addon" && block.text && isNamed(block.data)
        ? { ...block, text: "" }
        : mapInnerLists(block, withoutTileNames),
    );
  return pages.map((page) => {
    const blocks = withoutTileNames(page.blocks);
    return mapJsonStrings(blocks === page.blocks ? page : { ...page, blocks }, (text) =>
      text.includes("@[") ? text.replace(mentionChipPattern, hideName) : text,
    );
  });
}

/** Pages that leave for other people: what stays behind the notes password here is not named to them. */
export function withoutNamesLeftBehind(
  leaving: readonly Page[],
  { pages, trash }: Pick<Workspace, "pages" | "trash">,
): readonly Page[] {
  const locked = new Set(lockedIds({ pages, trash }));
  for (const id of lockedIds({
    pages: Object.fromEntries(leaving.map((page) => [page.id, page])),
    trash: [],
  }))
    locked.delete(id);
  return withoutLockedNames(leaving, locked);
}
