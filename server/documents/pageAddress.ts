import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";

/** Where a page opens for the people of its workspace. */
export const pageAddress = ({ settings }: Pick<ServerContext, "settings">, teamId: Id, pageId: Id): string =>
  `${settings.publicUrl}/page/${encodeURIComponent(pageId)}?ws=${encodeURIComponent(teamId)}`;
