import type { Room } from "../frame/context.ts";
import { addClosedPagesRoute, forgetGonePages } from "./closedPages.ts";
import { addLinkRoutes } from "./linkRoutes.ts";
import { addPagePeopleRoutes } from "./pagePeopleRoutes.ts";
import { addSharedPagesRoutes } from "./sharedPagesRoutes.ts";

/** Single pages for people who are not in their workspace. */
export const sharingRoom: Room = {
  addRoutes(app, server) {
    addPagePeopleRoutes(app, server);
    addLinkRoutes(app, server);
    addSharedPagesRoutes(app, server);
    addClosedPagesRoute(app, server);
  },
  cleanUp: forgetGonePages,
};
