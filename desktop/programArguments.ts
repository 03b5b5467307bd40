import { parseArgs } from "node:util";

/** What somebody wrote behind `npm run desktop --`. */
export interface ProgramArguments {
  data?: string;
  server?: string;
  language?: "en" | "ar";
  isHeadless: boolean;
  /** A link from outside, such as "norvi://page/<id>?ws=<workspace>". */
  link: string;
}

/** Throws, with a sentence, when there is something that the program does not know. */
export function readArguments(given: string[]): ProgramArguments {
  const { values, positionals } = parseArgs({
    args: given,
    allowPositionals: true,
    options: {
      data: { type: "string" },
      server: { type: "string" },
      language: { type: "string" },
      headless: { type: "boolean", default: false },
    },
  });
  const { data, server, language, headless } = values;
  if (server !== undefined && !(URL.canParse(server) && /^https?:/.test(server)))
    throw new Error("--server needs an address that begins with http:// or https://.");
  if (language !== undefined && language !== "en" && language !== "ar")
    throw new Error('--language can be "en" or "ar".');
  return {
    ...(data !== undefined && { data }),
    ...(server !== undefined && { server: server.replace(/\/+$/, "") }),
    ...(language !== undefined && { language }),
    isHeadless: headless,
    link: positionals[0] ?? "",
  };
}
