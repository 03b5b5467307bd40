import { desktop } from "../../platform/shell.ts";
import { createWaitingLink, takeFromAddress } from "../../platform/waitingLink.ts";

/** The template that a link offers; it waits until the person has answered. */
const waiting = createWaitingLink("ruvel.waiting-template", (id) => (typeof id === "string" ? id : null));

/** Takes the id out of the address, and listens for links that the desktop app hands over. */
export function followTemplateLinks(): void {
  const { template } = takeFromAddress("template");
  if (template) waiting.set(template);
  desktop()?.onOpenTemplate?.(openTemplateLink);
}

/** A link that opened the app names this template. */
export const openTemplateLink = (id: string): void => waiting.set(id);

export const usePendingTemplateShare = waiting.use;

export function clearPendingTemplateShare(): void {
  waiting.set(null);
}
