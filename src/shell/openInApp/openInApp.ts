import { appPageLink } from "../../api/pageLinks.ts";

/** The person's answer to whether links should open in the desktop app. */
export type OpenInAppChoice = "always" | "dismissed";

const choiceKey = "norvi-open-in-app";

export function readOpenInAppChoice(): OpenInAppChoice | null {
  try {
    const stored = localStorage.getItem(choiceKey);
    return stored === "always" || stored === "dismissed" ? stored : null;
  } catch {
    return null;
  }
}

export function saveOpenInAppChoice(choice: OpenInAppChoice | null): void {
  try {
    if (choice) localStorage.setItem(choiceKey, choice);
    else localStorage.removeItem(choiceKey);
  } catch {
    // The answer holds until the window closes.
  }
}

/** Hands a page to the desktop app, or just opens the app; the browser may ask the person first. */
export function openInApp(pageId: string, workspaceId: string): void {
  window.location.assign(pageId ? appPageLink(pageId, workspaceId) : "norvi://");
}
