import { slots } from "../seams/slots.ts";
import { lazyPart } from "../ui/lazyPart.tsx";

/** Lets pages show and edit databases. Their code comes when a page first needs it. */
export function registerDatabases(): void {
  slots.database.fill(
    lazyPart(() => import("./views/DatabaseBlockView.tsx").then((file) => file.DatabaseBlockView)),
  );
}
