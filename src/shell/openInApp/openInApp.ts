import { appPageLink } from "../../api/pageLinks.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";

/** The person's answer to whether links should open in the desktop app. */
type OpenInAppChoice = "always" | "dismissed";

const choiceKey = "norvi-open-in-app";

export function readOpenInAppChoice(): OpenInAppChoice | null {
  const stored = readLocalEntry(choiceKey);
  return stored === "always" || stored === "dismissed" ? stored : null;
}

export function saveOpenInAppChoice(choice: OpenInAppChoice | null): void {
  if (choice) keepLocalEntry(choiceKey, choice);
  else removeLocalEntry(choiceKey);
}

/** Hands a page to the desktop app, or just opens the app; the browser may ask the person first. */
export function openInApp(pageId: string, workspaceId: string): void {
  window.location.assign(pageId ? appPageLink(pageId, workspaceId) : "norvi://");
}
