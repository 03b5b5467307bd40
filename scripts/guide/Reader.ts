import { writeFileSync } from "node:fs";
import type { Browser, Locator, Page } from "playwright-core";
import { seedPassword } from "../../server/testing/seed.ts";
import type { Language } from "../../src/i18n/language.ts";
import { interfaceName } from "./interfaceTexts.ts";
import { pictureScale } from "./pictureSize.ts";

/** Accounts of the test server, by the names that they have in pictures. */
const people = {
  sara: { email: "guest@seed.test", en: "Sara", ar: "سارة" },
  omar: { email: "member@seed.test", en: "Omar", ar: "عمر" },
  lina: { email: "admin@seed.test", en: "Lina", ar: "لينا" },
} as const;
type Person = keyof typeof people;

/** Where a number stands: beside something, or at the end within it. */
type Mark = readonly [place: "before" | "after" | "within", at: Locator];

export interface PictureOptions {
  /** What it shows, all of these together; without any the window. */
  of?: readonly Locator[];
  /** How much of that, from its upper corner at the beginning of the lines. */
  size?: readonly [width: number, height: number];
  /** Room around what it shows. */
  margin?: number;
  /** Where the numbers 1, 2 … stand, to which the article refers. */
  marks?: readonly Mark[];
}

/** What to do in each section with numbered steps, by its English heading and in its order. */
export type Walk = Readonly<Record<string, (reader: Reader) => Promise<void>>>;

const controls =
  "button, a, input, textarea, select, summary, label, [role='button'], [role^='menuitem'], [role='option'], [role='tab'], [role='switch']";

const longestWait = 60_000;

/**
 * Somebody who does what an article says, in one language. Whatever the interface says is named in English, as in
 * the articles; what people write is given in both languages.
 */
export class Reader {
  private constructor(
    readonly tab: Page,
    readonly language: Language,
    readonly serverUrl: string,
    private readonly picturePath: (name: string) => string,
  ) {}

  /** Opens a browser that was never here before. */
  static async open(
    browser: Browser,
    language: Language,
    serverUrl: string,
    picturePath: (name: string) => string,
  ): Promise<Reader> {
    const context = await browser.newContext({
      viewport: { width: 1024, height: 720 },
      deviceScaleFactor: pictureScale,
      reducedMotion: "reduce",
      serviceWorkers: "block",
    });
    context.setDefaultTimeout(longestWait);
    return new Reader(await context.newPage(), language, serverUrl, picturePath);
  }

  /** Comes to the first screen, signed in as somebody or, with null, signed out. */
  async comesAs(person: Person | null): Promise<void> {
    const token = person && (await signIn(this.serverUrl, person, this.language));
    await this.tab.context().addInitScript(
      ([chosen, key]) => {
        localStorage.setItem("norvi.language", chosen);
        if (key) localStorage.setItem("norvi-token", key);
      },
      [this.language, token] as const,
    );
    await this.tab.goto(this.serverUrl);
    // What add-ons show comes a moment after everything else.
    await this.sees(person ? this.tab.locator(".rail-ways button").nth(6) : this.tab.locator("form"));
  }

  /** Another person in a browser of their own, or somebody signed out. */
  async meanwhile(person: Person | null): Promise<Reader> {
    const browser = this.tab.context().browser();
    if (!browser) throw new Error("The browser has been closed");
    const other = await Reader.open(browser, this.language, this.serverUrl, this.picturePath);
    await other.comesAs(person);
    return other;
  }

  /** Makes a workspace of Sara's that Omar and Lina belong to, and opens it. */
  async shareWorkspace(english: string, arabic: string): Promise<void> {
    const members = [people.omar, people.lina].map(({ email }) => ({ email, role: "member" }));
    // They get their names as they sign in.
    await Promise.all(
      (["omar", "lina"] as const).map((other) => signIn(this.serverUrl, other, this.language)),
    );
    const name = this.own(english, arabic);
    await ask(this.serverUrl, "POST", "test/team", { owner: people.sara.email, name, members });
    await this.tab.reload();
    await this.tab.locator(".workspace-switcher").click();
    await this.tab.getByRole("menuitemradio", { name }).click();
    await this.tab.locator(".workspace-switcher", { hasText: name }).waitFor();
  }

  /** What the interface says, in the reader's language. */
  says(english: string): string {
    const text = interfaceName(english, this.language);
    if (text === null) throw new Error(`The interface says “${english}” nowhere`);
    return text;
  }

  /** Something that people write themselves. */
  own(english: string, arabic: string): string {
    return this.language === "ar" ? arabic : english;
  }

  /** A button, field or entry of a menu. Of several with one name the one that lies on top is meant. */
  control(name: string, within: Locator | Page = this.tab): Locator {
    const text = this.says(name);
    const all = within.locator(controls);
    const shown = this.tab.getByText(text, { exact: true });
    return all
      .and(shown)
      .or(all.filter({ has: shown }))
      .or(all.and(this.tab.getByLabel(text, { exact: true })))
      .or(all.and(this.tab.getByPlaceholder(text, { exact: true })))
      .filter({ visible: true })
      .last();
  }

  /** A page in the list beside the page. */
  entry(title: string): Locator {
    return this.tab.getByRole("treeitem", { name: title, exact: true }).first();
  }

  async clicks(name: string, within?: Locator): Promise<void> {
    await this.control(name, within).click();
  }

  async presses(...keys: string[]): Promise<void> {
    for (const key of keys) await this.tab.keyboard.press(key);
  }

  /** Types lines, with Enter between them. */
  async writes(...lines: string[]): Promise<void> {
    for (const [index, line] of lines.entries()) {
      if (index > 0) await this.presses("Enter");
      await this.tab.keyboard.type(line);
    }
  }

  /** Waits for a text of the interface, or for something else on the screen. */
  async sees(what: string | Locator): Promise<void> {
    const shown = typeof what === "string" ? this.tab.getByText(this.says(what)) : what;
    await shown.filter({ visible: true }).first().waitFor();
  }

  /** Keeps a picture of the screen, as the article shows it: `![…](name)`. */
  async picture(name: string, { of = [], size, margin = 0, marks = [] }: PictureOptions = {}): Promise<void> {
    const badges = await Promise.all(marks.map(([place, at]) => this.placeOf(place, at)));
    const styles = await this.tab.addStyleTag({ content: "* { caret-color: transparent !important }" });
    const numbers = await this.tab.evaluateHandle(drawNumbers, badges);
    const clip = await this.clipOf(of, size, margin);
    await this.tab.evaluate(async () => {
      await document.fonts.ready;
      await Promise.all(Array.from(document.images, (image) => image.decode().catch(() => {})));
    });
    const session = await this.tab.context().newCDPSession(this.tab);
    const { data } = await session.send("Page.captureScreenshot", {
      format: "webp",
      quality: 80,
      clip: { ...clip, scale: pictureScale },
    });
    writeFileSync(this.picturePath(name), Buffer.from(data, "base64"));
    await numbers.evaluate((all) => all.remove());
    await styles.evaluate((all) => (all as Element).remove());
  }

  private async placeOf(place: Mark[0], at: Locator): Promise<{ x: number; y: number }> {
    const box = await boxOf(at);
    const isAtEnd = place !== "before";
    // From the middle of the number to the edge that it stands at.
    const distance = place === "within" ? -18 : 18;
    const isRight = isAtEnd === (this.language === "en");
    const x = isRight ? box.x + box.width + distance : box.x - distance;
    return { x, y: box.y + box.height / 2 };
  }

  private async clipOf(of: readonly Locator[], size: PictureOptions["size"], margin: number) {
    const view = this.tab.viewportSize() ?? { width: 0, height: 0 };
    const whole = of.length > 0 ? around(await Promise.all(of.map(boxOf))) : { x: 0, y: 0, ...view };
    const [width, height] = size ?? [whole.width, whole.height];
    const left = this.language === "ar" ? whole.x + whole.width - width : whole.x;
    const x = Math.max(0, Math.round(left - margin));
    const y = Math.max(0, Math.round(whole.y - margin));
    return {
      x,
      y,
      width: Math.min(view.width, Math.round(left + width + margin)) - x,
      height: Math.min(view.height, Math.round(whole.y + height + margin)) - y,
    };
  }
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

function around(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map((box) => box.x));
  const y = Math.min(...boxes.map((box) => box.y));
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

async function boxOf(locator: Locator): Promise<Box> {
  const box = await locator.boundingBox();
  if (!box) throw new Error(`${locator} is not on the screen`);
  return box;
}

/** Runs in the page. */
function drawNumbers(badges: { x: number; y: number }[]): HTMLElement {
  const all = document.createElement("div");
  for (const [index, { x, y }] of badges.entries()) {
    const badge = document.createElement("span");
    badge.textContent = String(index + 1);
    badge.style.cssText = `position: fixed; z-index: 9999; left: ${x - 11}px; top: ${y - 11}px; display: grid;
      place-items: center; width: 22px; height: 22px; border-radius: 50%; background: var(--accent);
      box-shadow: 0 0 0 2px var(--canvas); color: var(--on-accent); font: 600 13px/1 var(--font)`;
    all.append(badge);
  }
  document.body.append(all);
  return all;
}

async function ask<Answer>(
  serverUrl: string,
  method: string,
  path: string,
  body: unknown,
  token = "",
): Promise<Answer> {
  const headers = { "Content-Type": "application/json", ...(token && { Authorization: `Bearer ${token}` }) };
  const answer = await fetch(`${serverUrl}/api/${path}`, { method, headers, body: JSON.stringify(body) });
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}: ${await answer.text()}`);
  return (await answer.json()) as Answer;
}

async function signIn(serverUrl: string, person: Person, language: Language): Promise<string> {
  const { email, [language]: name } = people[person];
  const account = { email, password: seedPassword };
  const { token } = await ask<{ token: string }>(serverUrl, "POST", "auth/login", account);
  await ask(serverUrl, "PATCH", "auth/me", { name }, token);
  return token;
}
