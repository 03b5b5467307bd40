import type { Database, Statement } from "better-sqlite3";

/** Far more than the rooms have; texts that were put together for one request must not pile up. */
const mostKept = 1000;

/**
 * Lets a database prepare each statement once, whoever asks for it: of a small request that is a fifth of the
 * work. A statement remembers in which form it gives its rows, so there is one for each.
 */
export function keepStatements(db: Database): void {
  const prepare = db.prepare.bind(db) as (text: string) => Statement;
  const kept = new Map<string, Statement>();
  const find = (text: string): Statement => {
    const known = kept.get(text);
    if (known) return known;
    const statement = prepare(text);
    for (const form of ["pluck", "raw"] as const) {
      let own: Statement | undefined;
      statement[form] = () => {
        own ??= prepare(text)[form]();
        return own;
      };
    }
    if (kept.size >= mostKept) kept.clear();
    kept.set(text, statement);
    return statement;
  };
  db.prepare = find as Database["prepare"];
}
