import { desktop } from "../platform/shell.ts";

export type Language = "en" | "ar";

const storageKey = "norvi.language";

/** The interface's language: the stored choice, else the one chosen when the program was installed. */
export function readLanguage(): Language {
  try {
    const stored = localStorage.getItem(storageKey);
    if (stored === "en" || stored === "ar") return stored;
    const installed = desktop()?.installLanguage?.() === "ar" ? "ar" : "en";
    localStorage.setItem(storageKey, installed);
    return installed;
  } catch {
    return "en";
  }
}

/** Stores the choice and starts the interface anew; without storage the choice would be lost. */
export function switchLanguage(language: Language): void {
  try {
    localStorage.setItem(storageKey, language);
  } catch {
    return;
  }
  window.location.reload();
}
