import { spawn } from "node:child_process";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { checked, hasForm } from "../forms.ts";
import type { Host, HostRoom, SpellingOperations } from "../hostOperations.ts";
import { makeFolder, writeWhole } from "../writeWhole.ts";

const longestWait = 10_000;

/** Runs a program with a list of arguments, and answers what it writes. */
function run(program: string, args: readonly string[], input: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { timeout: longestWait });
    let output = "";
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding("utf8").on("data", (text: string) => {
        output += text;
      });
    child.once("error", reject);
    child.once("close", (code) => (code === null ? reject(new Error("It took too long")) : resolve(output)));
    // It may have ended before it read anything.
    child.stdin.on("error", () => {}).end(input);
  });
}

/** Without the marks of short vowels and the strokes that only make a word longer. */
const bare = (word: string) => word.replace(/[\u0640\u064b-\u0652\u0670]/g, "");

/** The words that the person added, one on each line. */
class OwnWords {
  readonly #folder: string;
  #words: Promise<Set<string>> | null = null;
  #written: Promise<void> = Promise.resolve();

  constructor(folder: string) {
    this.#folder = folder;
  }

  get #path(): string {
    return join(this.#folder, "ar.txt");
  }

  read(): Promise<Set<string>> {
    this.#words ??= readFile(this.#path, "utf8").then(
      (text) => new Set(text.split(/\r?\n/).filter(Boolean).map(bare)),
      () => new Set(),
    );
    return this.#words;
  }

  async add(word: string): Promise<void> {
    const words = await this.read();
    words.add(bare(word));
    const written = this.#written.then(async () => {
      await makeFolder(this.#folder);
      await writeWhole(this.#path, `${[...words].join("\n")}\n`);
    });
    this.#written = written.catch(() => {});
    return written;
  }
}

/** Arabic spelling by the dictionary of this computer; null where there is none. */
export async function openSpelling(
  { folder }: Host,
  program = "hunspell",
): Promise<HostRoom<SpellingOperations> | null> {
  // Lists the dictionaries without opening one, which would hold up the start.
  const dictionaries = await run(program, ["-D", "-d", "none"], "").catch(() => "");
  const [, dictionary] = /[\\/](ar(?:_[A-Z]{2})?)\r?$/m.exec(dictionaries) ?? [];
  if (!dictionary) return null;
  const own = new OwnWords(join(folder, "spelling"));
  const ask = (mode: "-L" | "-a", input: string) =>
    run(program, ["-d", dictionary, "-i", "UTF-8", mode], input);

  const operations: SpellingOperations = {
    async check(words) {
      const known = await own.read();
      const unknown = words.filter(
        (word) => hasForm(word, "arabicWord") && bare(word) && !known.has(bare(word)),
      );
      if (unknown.length === 0) return [];
      const misspelled = new Set((await ask("-L", `${unknown.join("\n")}\n`)).split(/\r?\n/));
      return unknown.filter((word) => misspelled.has(word));
    },
    async suggest(word) {
      const answer = await ask("-a", `^${checked(word, "arabicWord")}\n`);
      const [, suggestions] = /^& .*?: (.*?)\r?$/m.exec(answer) ?? [];
      return suggestions?.split(", ") ?? [];
    },
    add: (word) => own.add(checked(word, "arabicWord")),
  };
  return { connect: () => operations };
}
