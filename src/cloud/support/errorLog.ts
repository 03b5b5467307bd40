const mostLines = 15;
const longestLine = 300;

const lines: string[] = [];

/** The errors that the interface met last, oldest first. */
export const recentErrors = (): readonly string[] => lines;

/** Error reports leave the device, and errors quote addresses and answers: no key may travel with them. */
export function withoutSecrets(text: string): string {
  return text
    .replace(/\b(bearer)\s+[\w.~+/=-]+/gi, "$1 …")
    .replace(
      /\b([\w-]*(?:invite|reset|verify|google|key|token|secret|password)["']?\s*[=:]\s*["']?)[^\s"'&#,;)}]+/gi,
      "$1…",
    )
    .replace(/\b(?=[\w-]*\d)(?=[\w-]*[a-z])[\w-]{24,}/gi, "…");
}

export function logError(message: string, now = new Date()): void {
  const line = withoutSecrets(message).replace(/\s+/g, " ").trim();
  if (!line) return;
  lines.push(`${now.toISOString().slice(11, 19)} ${line.slice(0, longestLine)}`);
  if (lines.length > mostLines) lines.shift();
}

/** What a thrown or logged value says. */
export function errorValueText(value: unknown): string {
  if (typeof value === "string") return value;
  const message = (value as { message?: unknown } | null | undefined)?.message;
  if (typeof message === "string") return message;
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}

/** Collects errors from now on, for the bug reports that people send. */
export function installErrorLog(): void {
  window.addEventListener("error", ({ message, filename, lineno }) => {
    const file = filename.split(/[?#]/)[0]?.split("/").at(-1);
    logError(`${message} (${file}:${lineno})`);
  });
  window.addEventListener("unhandledrejection", ({ reason }) =>
    logError(`Unhandled: ${errorValueText(reason)}`),
  );
  const print = console.error.bind(console);
  console.error = (...values: unknown[]) => {
    logError(values.map(errorValueText).join(" "));
    print(...values);
  };
}
