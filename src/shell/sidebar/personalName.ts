const nameKey = (userId: string) => `norvi-personal-name:${userId}`;

/** The name of the personal workspace, kept for the times when another one is open. */
export function readPersonalName(userId: string): string {
  try {
    return localStorage.getItem(nameKey(userId)) || "Personal";
  } catch {
    return "Personal";
  }
}

export function keepPersonalName(userId: string, name: string): void {
  try {
    localStorage.setItem(nameKey(userId), name);
  } catch {
    // The list then shows the usual name.
  }
}
