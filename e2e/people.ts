import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { expect, inject, type TestContext } from "vitest";
import { requireChromium } from "../scripts/chromium.mjs";
import { seedPassword } from "../server/testing/seed.ts";
import { randomTail } from "../src/model/ids.ts";

const serverUrl = inject("serverUrl");
const longestWait = 15_000;

let browser: Promise<Browser> | null = null;
const devices = new Set<Device>();

/** Waits until what `read` answers fits. */
export const eventually = <Value>(read: () => Value | Promise<Value>) =>
  expect.poll(read, { timeout: longestWait });

export interface Person {
  name: string;
  email: string;
  password: string;
}

/** One browser of one person, with one tab in front. */
export class Device {
  /** What went wrong in the interface without anybody asking. */
  readonly crashes: string[] = [];

  constructor(
    readonly context: BrowserContext,
    public tab: Page,
  ) {
    context.setDefaultTimeout(longestWait);
    context.on("weberror", (error) => this.crashes.push(error.error().stack ?? String(error.error())));
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.tab.keyboard.press(key);
  }

  /** Types lines, with Enter between them. */
  async write(...lines: string[]): Promise<void> {
    for (const [index, line] of lines.entries()) {
      if (index > 0) await this.press("Enter");
      await this.tab.keyboard.type(line);
    }
  }

  async sees(text: string | RegExp): Promise<void> {
    await this.tab.getByText(text).filter({ visible: true }).first().waitFor();
  }

  /** Of several with one name, the one that lies on top is meant: it comes last in the document. */
  async clicks(name: string | RegExp, role: "button" | "menuitem" | "menuitemcheckbox" = "button") {
    await this.tab.getByRole(role, { name, exact: true }).last().click();
  }

  async fills(label: string, text: string): Promise<void> {
    await this.tab.getByRole("textbox", { name: label, exact: true }).last().fill(text);
  }

  async newPage(title: string, ...lines: string[]): Promise<void> {
    await this.tab.locator(".page-title-input, .empty-screen").first().waitFor();
    // Nobody waits for the title to take the focus.
    await this.press("Control+n");
    await this.write(title, ...lines);
  }

  async openPage(title: string): Promise<void> {
    await this.tab.getByRole("treeitem", { name: title }).first().click();
    await eventually(() => this.title()).toBe(title);
  }

  title(): Promise<string> {
    return this.tab.locator(".page-title-input").inputValue();
  }

  /** The blocks of the page on screen: kind and text, such as "todo: Order seeds". */
  blocks(): Promise<string[]> {
    return this.tab.locator(".page-document .block-shell").evaluateAll((shells) =>
      shells.map((shell) => {
        const kind = /\bblock-(?!shell)(\w+)/.exec(shell.className)?.[1] ?? "";
        const texts = Array.from(shell.querySelectorAll("[data-editable], .page-name"))
          .filter((text) => text.closest(".block-shell") === shell)
          .map((text) => (text instanceof HTMLTextAreaElement ? text.value : text.textContent));
        return `${kind}: ${texts.join(" | ")}`.trim();
      }),
    );
  }

  /** Puts the caret behind the text of a block. */
  async writeAfter(text: string): Promise<void> {
    await this.tab.locator(".editable-text", { hasText: text }).first().click();
    await this.press("End");
  }

  async chooseWorkspace(name: string): Promise<void> {
    await this.tab.locator(".workspace-switcher").click();
    // A test that is tried again makes its workspace a second time, and the newest stands last.
    await this.tab.getByRole("menuitemradio", { name }).last().click();
    await this.tab.locator(".workspace-switcher", { hasText: name }).waitFor();
  }

  async reload(): Promise<void> {
    await this.tab.reload();
  }

  async openTab(address = serverUrl): Promise<Page> {
    this.tab = await this.context.newPage();
    await this.tab.goto(address);
    return this.tab;
  }
}

export function newPerson(name: string): Person {
  // All test files ask one server, and each has this module for itself.
  const email = `${name.toLowerCase()}-${randomTail(8)}@people.test`;
  return { name, email, password: `${name}-has-a-key` };
}

/** One of the accounts that a test server begins with. */
export function seededPerson(name: "Owner" | "Admin" | "Member" | "Viewer" | "Guest"): Person {
  return { name, email: `${name.toLowerCase()}@seed.test`, password: seedPassword };
}

/** A browser that was never here before. */
export async function openDevice(
  options: Parameters<Browser["newContext"]>[0] = {},
  address = serverUrl,
): Promise<Device> {
  browser ??= chromium.launch({
    executablePath: requireChromium(),
    // A microphone that hears beeps, and that everybody may use.
    args: ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"],
  });
  const context = await (await browser).newContext({
    viewport: { width: 1360, height: 900 },
    // What is kept in the browser is the business of one test.
    serviceWorkers: "block",
    ...options,
  });
  const device = new Device(context, await context.newPage());
  devices.add(device);
  await device.tab.goto(address);
  return device;
}

/** Keeps pictures of what people saw when a test failed. */
async function takePictures(testName: string): Promise<void> {
  const folder = join(tmpdir(), "ruvel-failed-tests");
  for (const [index, device] of Array.from(devices).entries()) {
    const path = join(folder, `${testName.replace(/\W+/g, "-")}-${index + 1}.png`);
    await device.tab.screenshot({ path });
    console.log(`What device ${index + 1} showed: ${path}`);
  }
}

/** Closes every browser that was opened, after each test; none may have crashed on the way. */
export async function closeDevices({ task }: Pick<TestContext, "task">): Promise<void> {
  if (task.result?.state === "fail") await takePictures(task.name);
  const crashes = Array.from(devices).flatMap((device) => device.crashes);
  await Promise.all(Array.from(devices, (device) => device.context.close()));
  devices.clear();
  expect(crashes).toEqual([]);
}

export async function askServer<Answer>(path: string, body?: unknown): Promise<Answer> {
  const answer = await fetch(`${serverUrl}/api/test/${path}`, {
    ...(body !== undefined && { method: "POST", body: JSON.stringify(body) }),
    headers: { "Content-Type": "application/json" },
  });
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
  return (await answer.json()) as Answer;
}

/** The link in the newest mail to a person. */
export async function mailedLink({ email }: Pick<Person, "email">): Promise<string> {
  const { mails } = await askServer<{ mails: { links: string[] }[] }>(
    `mails?to=${encodeURIComponent(email)}`,
  );
  const link = mails.at(-1)?.links[0];
  if (!link) throw new Error(`No mail with a link went to ${email}`);
  return link;
}

/** Makes an account on the first screen and confirms its address. */
export async function signUp(
  device: Device,
  { name, email, password }: Person,
  notes: "Private" | "Cloud synced" = "Private",
): Promise<void> {
  await device.fills("Your name", name);
  await device.fills("Email", email);
  await device.fills("Password", password);
  await device.tab.getByText(notes, { exact: true }).click();
  await device.clicks("Create account");
  await device.sees("Confirm your email");
  await device.tab.goto(await mailedLink({ email }));
  await device.tab.locator(".app-shell").waitFor();
}

export async function signIn(device: Device, { email, password }: Person): Promise<void> {
  await device.clicks("Already have an account? Sign in");
  await device.fills("Email", email);
  await device.fills("Password", password);
  await device.clicks("Sign in");
  await device.tab.locator(".workspace-switcher").waitFor();
}

export const notesPassword = "only-one-person-knows-this";

/** Answers the dialog that asks for a first notes password. */
export async function chooseNotesPassword(device: Device): Promise<void> {
  await device.fills("New notes password", notesPassword);
  await device.fills("Repeat the password", notesPassword);
  await device.clicks("Set password");
  await device.sees("Save your backup code");
  await device.clicks("I saved it");
  await device.tab.getByRole("dialog").waitFor({ state: "hidden" });
}

/** Makes a workspace that belongs to the seeded owner. */
export async function makeTeam(name: string, members: { email: string; role: string }[] = []): Promise<void> {
  await askServer("team", { owner: seededPerson("Owner").email, name, members });
}

/** A new browser of a seeded person, in one of their workspaces. */
export async function openTeam(person: Parameters<typeof seededPerson>[0], team: string): Promise<Device> {
  const device = await openDevice();
  await signIn(device, seededPerson(person));
  await device.chooseWorkspace(team);
  return device;
}
