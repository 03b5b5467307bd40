import { lazyPart } from "../../ui/lazyPart.tsx";

/**
 * The dialog that brings a Notion export into the open workspace. `onImported` gets the new pages and the id of
 * the one that holds them: it adds them to the workspace and opens that page.
 */
export const NotionImport = lazyPart(() =>
  import("./dialog/WorkspaceImport.tsx").then((file) => file.WorkspaceImport),
);
