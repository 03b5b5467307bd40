// Does what the articles of the guide say, in both languages, and takes their pictures on the way:
// `npm run guide`, or `npm run guide -- pages writing` for some of them.
import { once } from "node:events";
import { existsSync, mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { type Browser, chromium } from "playwright-core";
import { startServerProgram } from "../../server/testing/serverProgram.ts";
import type { Language } from "../../src/i18n/language.ts";
import { requireChromium } from "../chromium.mjs";
import { buildInterface, newestIn } from "../prepare.mjs";
import { guideFolder, isBegun, languages, picturePath, readArticle, slugs } from "./guidePages.ts";
import { Reader, type Walk } from "./Reader.ts";

/** Each article has two browsers and two servers. */
const atOnce = 3;

const walkPath = (slug: string) => join(guideFolder, "pictures", `${slug}.ts`);

/** What is wrong with the texts of an article, once its pictures have been taken. */
function faultsOf(slug: string, walk: Walk): string[] {
  return languages.flatMap((language) => {
    const name = `guide/${language}/${slug}.md`;
    if (!existsSync(join(guideFolder, "..", name))) return [`${name} is missing`];
    const { faults, missingPictures, walkedSections } = readArticle(slug, language);
    const untried = language === "en" ? walkedSections.filter((heading) => !(heading in walk)) : [];
    return [
      ...faults.map((fault) => `${name}: ${fault}`),
      ...missingPictures.map((picture) => `${name}: no step takes the picture “${picture}”`),
      ...untried.map((heading) => `guide/pictures/${slug}.ts does not try the steps of “${heading}”`),
    ];
  });
}

/** Walks an article in one language, on a server of its own. Answers what went wrong. */
async function walkArticle(
  browser: Browser,
  slug: string,
  walk: Walk,
  language: Language,
): Promise<string | null> {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-guide-"));
  const { url, program } = await startServerProgram(join(folder, "data"), {
    RUVEL_WEB: webFolder,
    RUVEL_TEST: "on",
    RUVEL_MAIL: "folder",
  });
  program.stdout?.resume();
  const reader = await Reader.open(browser, language, url, (name) => picturePath(slug, language, name));
  let section = "The first screen";
  try {
    await reader.comesAs("sara");
    for (const [heading, follow] of Object.entries(walk)) {
      section = heading;
      await follow(reader);
    }
    return null;
  } catch (error) {
    const seen = join(tmpdir(), `ruvel-guide-${slug}-${language}.png`);
    await reader.tab.screenshot({ path: seen });
    const { message, stack } = error as Error;
    const [line = "the program"] = /guide\/pictures\/[\w-]+\.ts:\d+/.exec(stack ?? "") ?? [];
    return `“${section}” (${language}): ${line} says ${message.split("\n")[0]}\nWhat was on the screen: ${seen}`;
  } finally {
    await reader.tab.context().close();
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Without a font for them, emoji would be empty boxes on all pictures. */
async function requireEmoji(browser: Browser): Promise<void> {
  const page = await browser.newPage();
  const areColoured = await page.evaluate(() => {
    const canvas = document.createElement("canvas").getContext("2d");
    canvas?.fillText("🎯", 0, 20);
    const { data = [] } = canvas?.getImageData(0, 0, 30, 30) ?? {};
    return data.some((value, index) => index % 4 === 0 && value !== data[index + 1]);
  });
  await page.close();
  if (!areColoured)
    throw new Error("Pictures need a font with emoji, such as Debian's fonts-noto-color-emoji.");
}

const chosen = process.argv.slice(2);
const articles = chosen.length > 0 ? chosen : slugs.filter(isBegun);
const webFolder = resolve(process.env.RUVEL_WEB ?? "web");
if (!process.env.RUVEL_WEB) buildInterface();
else if (newestIn(join(webFolder, "index.html")) < newestIn(join(guideFolder, "../src/i18n")))
  console.log(
    `${webFolder} is older than the Arabic texts: steps may look for words that it does not say yet.`,
  );
for (const language of languages) mkdirSync(dirname(picturePath("", language, "")), { recursive: true });

const browser = await chromium.launch({
  executablePath: requireChromium(),
  // A microphone that hears beeps, and that everybody may use.
  args: ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"],
});
await requireEmoji(browser);
let failures = 0;

async function tryArticle(slug: string): Promise<void> {
  const { walk }: { walk: Walk } = existsSync(walkPath(slug))
    ? await import(pathToFileURL(walkPath(slug)).href)
    : { walk: {} };
  const found = await Promise.all(languages.map((language) => walkArticle(browser, slug, walk, language)));
  const faults = [...found.filter((fault) => fault !== null), ...faultsOf(slug, walk)];
  console.log(
    [`${slug}: ${faults.length === 0 ? "fine" : ""}`, ...faults].join("\n").replaceAll("\n", "\n  "),
  );
  failures += faults.length;
}

/** Takes the next article as long as there is one. */
async function tryArticles(): Promise<void> {
  for (let slug = articles.shift(); slug; slug = articles.shift()) await tryArticle(slug);
}

await Promise.all(Array.from({ length: atOnce }, tryArticles));
await browser.close();
process.exit(failures > 0 ? 1 : 0);
