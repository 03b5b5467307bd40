const storageKey = "norvi.recentIcons";
const maxRecentIcons = 24;

/** The emoji picked last, newest first. */
export function readRecentIcons(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? "[]");
    if (!Array.isArray(stored)) return [];
    return stored.filter((icon) => typeof icon === "string").slice(0, maxRecentIcons);
  } catch {
    return [];
  }
}

export function rememberRecentIcon(icon: string): void {
  const icons = [icon, ...readRecentIcons().filter((recent) => recent !== icon)];
  try {
    localStorage.setItem(storageKey, JSON.stringify(icons.slice(0, maxRecentIcons)));
  } catch {
    // A full storage costs a convenience only.
  }
}
