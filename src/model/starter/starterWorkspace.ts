/*
 * Puts together the first workspace: pages with fixed ids, the set from createProjectsSet and a
 * sample table, with texts in the interface's language. The pages come as a flat list, are keyed
 * by id and then pass through healPageLinks, which adds the links to sub-pages that the blocks
 * here leave out. starterParts builds such a workspace again to compare a user's pages with it.
 */
import { localize } from "../../i18n/localize.ts";
import { createFixedPage } from "../constructors.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, Workspace } from "../records.ts";
import { block, callout } from "./builders.ts";
import { createProjectsSet } from "./projectsSet.ts";
import { createSampleTracker } from "./sampleTracker.ts";

/** Each in one piece, so that it can be translated. */
const greetings = {
  private:
    "This is your workspace: private, and on your device first. Create pages, nest them, build simple databases and shape your thoughts with blocks.",
  shared:
    "This is your workspace, for you and everybody you invite. Create pages, nest them, build simple databases and shape your thoughts with blocks.",
};

function starterPages(isShared: boolean): Page[] {
  const home = createFixedPage("page_home", localize("Welcome to Ruvel"), "✦", null, [
    block("heading2", "Your ideas, in one calm place."),
    block("paragraph", isShared ? greetings.shared : greetings.private),
    callout("⌘", "Type / on an empty line to add headings, lists, tasks, callouts, code or a database."),
    block("heading2", "Start here"),
    block("todo", "Create a page for your current project"),
    block("todo", "Try the slash command"),
    block("todo", "Open the project tracker database"),
    block("heading2", "A little philosophy"),
    block("quote", "Good tools make room for thinking, then step aside."),
  ]);
  const quick = createFixedPage("page_quick", localize("Quick notes"), "⚡", home.id, [
    block("paragraph", "A quiet place for thoughts that have no home yet."),
  ]);
  const [projects, ...projectPages] = createProjectsSet(null);
  // Belongs to the projects page by its fixed id, which that page receives in the list below.
  const launch = createFixedPage("page_product", localize("Ruvel launch"), "🚀", "page_projects", [
    block("heading2", "Outcome"),
    block("paragraph", "A personal workspace that is fast and feels like your own."),
    block("heading2", "Notes"),
    block("bulleted", "Local by default"),
    block("bulleted", "Small, thoughtful features"),
    block("bulleted", "Works offline"),
  ]);
  // The projects page trades its generated id for a fixed one, so its sub-pages must have their
  // parentId changed with it. Their own ids stay, which keeps the links in the projects page
  // valid.
  return [
    home,
    quick,
    { ...projects, id: "page_projects" },
    ...projectPages.map((page) => ({ ...page, parentId: "page_projects" })),
    launch,
    createFixedPage("page_reading", localize("Reading list"), "◫", null, [
      block("paragraph", "Books, essays and ideas worth returning to."),
      createSampleTracker(localize("Reading queue")),
    ]),
    createFixedPage("page_archive", localize("Archive"), "◇", null, [
      block("paragraph", "Finished work can rest here."),
    ]),
  ];
}

/** The pages that a new person meets, or whoever makes a workspace that others can join. */
export function createStarterWorkspace({ isShared = false } = {}): Workspace {
  // The root ids are those of the pages whose parent is null; quick notes and launch stay out,
  // being sub-pages. A new fixed id also has to go into starterPageIds, or its page is not
  // recognized as untouched.
  return {
    version: 3,
    name: localize("My space"),
    pages: healPageLinks(Object.fromEntries(starterPages(isShared).map((page) => [page.id, page]))),
    rootPageIds: ["page_home", "page_projects", "page_reading", "page_archive"],
    trash: [],
    favorites: ["page_home", "page_projects"],
    recents: ["page_home", "page_projects", "page_product"],
    settings: { theme: "system", sidebarWidth: 272 },
  };
}
