const mostSuggestions = 3;

/** The changes that the agent offers to make next: each stands behind an arrow on a line of its own. */
export const parseSuggestions = (reply: string): string[] =>
  reply
    .split(/\r?\n/)
    .flatMap((line) => (line.trim().startsWith("→") ? [line.trim().slice(1).trim()] : []))
    .filter((suggestion) => suggestion !== "")
    .slice(0, mostSuggestions);
