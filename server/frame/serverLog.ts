import { SqliteError } from "better-sqlite3";
import { systemCodeOf } from "./apiError.ts";

const keptLines = 20_000;

/**
 * The server's log. Bodies, tokens, query values and the secret parts of paths never get here: a request
 * is written down by the pattern of its route.
 */
export class ServerLog {
  /** The latest lines, kept only where tests read them. */
  readonly lines: string[] = [];
  #print: boolean;
  #keep: boolean;

  constructor({ print, keep }: { print: boolean; keep: boolean }) {
    this.#print = print;
    this.#keep = keep;
  }

  write(line: string): void {
    const text = `${new Date().toISOString()} ${line}`;
    if (this.#print) console.log(text);
    if (!this.#keep) return;
    this.lines.push(text);
    if (this.lines.length > keptLines) this.lines.splice(0, keptLines / 2);
  }

  /** Writes where something unforeseen went wrong. Messages of errors can quote what people wrote. */
  failure(where: string, error: unknown): void {
    const name = error instanceof Error ? error.name : typeof error;
    const code = systemCodeOf(error);
    const message = error instanceof SqliteError ? error.message : "";
    const stack = error instanceof Error ? (error.stack ?? "") : "";
    const places = stack.split("\n").filter((line) => /^\s+at /.test(line));
    this.write([`failure in ${where}: ${name} ${code} ${message}`.trimEnd(), ...places].join("\n"));
  }
}
