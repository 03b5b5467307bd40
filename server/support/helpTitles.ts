import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import type { ServerContext } from "../frame/context.ts";

/** The titles of the help pages with their addresses, one a line; they come with the interface. */
export async function readHelpTitles({ settings }: ServerContext): Promise<string> {
  const folder = join(settings.webFolder, "guide");
  const names = await readdir(folder).catch(() => []);
  const lines: string[] = [];
  for (const name of names.filter((one) => one.endsWith(".html") && one !== "index.html").sort()) {
    // A new interface may be taking the place of the old one just now.
    const page = await readFile(join(folder, name), "utf8").catch(() => "");
    const title = /<title>([^<·]+)/.exec(page)?.[1]?.trim();
    if (title) lines.push(`${title}: ${settings.publicUrl}/guide/${name}`);
  }
  return lines.join("\n");
}
