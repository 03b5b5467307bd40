import { afterEach, expect, inject, test } from "vitest";
import { type MemoryPhone, memoryPhone } from "../src/platform/memoryPhone.ts";
import type { PhoneShell } from "../src/platform/phoneShell.ts";
import { closeDevices, type Device, eventually, openDevice, seededPerson } from "./people.ts";

afterEach(closeDevices);

const serverUrl = inject("serverUrl");

type Call = [group: keyof PhoneShell | "", name: string, args: unknown[]];

/** Puts a phone shell on the page before the interface runs. Files and notifications live in this test, and outlast it. */
async function openPhone(phone: MemoryPhone): Promise<Device> {
  const device = await openDevice(
    { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
    "about:blank",
  );
  const { context } = device;
  await context.exposeFunction("callPhone", async (...call: Call) => {
    const [group, name, args] = call;
    const operations = (group ? phone[group] : phone) as unknown as Record<
      string,
      (...given: unknown[]) => unknown
    >;
    try {
      return { value: await operations[name]?.(...args) };
    } catch (error) {
      return { error: String(error) };
    }
  });
  await context.addInitScript((platform) => {
    const call =
      (group: string, name: string) =>
      async (...args: unknown[]) => {
        const { callPhone } = window as unknown as {
          callPhone(...call: unknown[]): Promise<{ value?: unknown; error?: string }>;
        };
        const answer = await callPhone(group, name, args);
        if (answer.error) throw new Error(answer.error);
        return answer.value;
      };
    const listeners: Record<string, (text: string) => void> = {};
    const on = (event: string) => (listener: (text: string) => void) => {
      listeners[event] = listener;
      return () => delete listeners[event];
    };
    const group = (name: string, operations: string[], events: Record<string, string> = {}) => ({
      ...Object.fromEntries(operations.map((operation) => [operation, call(name, operation)])),
      ...Object.fromEntries(Object.entries(events).map(([operation, event]) => [operation, on(event)])),
    });
    Object.assign(window, {
      phoneEvent: (event: string, text: string) => listeners[event]?.(text),
      norviPhone: {
        platform,
        files: group("files", ["read", "write", "rename", "remove", "stat"]),
        notifications: group(
          "notifications",
          ["requestPermission", "show", "schedule", "pending", "cancel", "exactAllowed"],
          { onTap: "tap" },
        ),
        push: group("push", ["requestPermission", "register"], {
          onToken: "token",
          onReceived: "push",
          onTap: "pushTap",
        }),
        links: group("links", ["launch"], { onOpen: "link" }),
        saveFile: async (name: string, content: Blob) => call("", "saveFile")(name, await content.text()),
      },
    });
  }, phone.platform);
  return device;
}

const tell = (device: Device, event: string, text: string) =>
  device.tab.evaluate(
    ([name, what]) => (window as unknown as { phoneEvent(...a: string[]): void }).phoneEvent(name, what),
    [event, text] as const,
  );

/** Starts the app again on the same phone, with the sign-in that it had. */
async function startAgain(last: Device, phone: MemoryPhone): Promise<Device> {
  const entries = await last.tab.evaluate(() => Object.entries(localStorage));
  await last.context.close();
  const next = await openPhone(phone);
  await next.context.addInitScript((kept) => {
    for (const [key, value] of kept) if (localStorage.getItem(key) === null) localStorage.setItem(key, value);
  }, entries);
  await next.tab.goto(serverUrl);
  return next;
}

const tmpFiles = (phone: MemoryPhone) => [...phone.stored.keys()].filter((path) => path.endsWith(".tmp"));
const stored = (phone: MemoryPhone) => [...phone.stored.values()].join("");

/** The app on the phone of the seeded owner, with one page. */
async function openWithPage(phone: MemoryPhone, ...lines: string[]): Promise<Device> {
  const device = await openPhone(phone);
  await device.tab.goto(serverUrl);
  const { email, password } = seededPerson("Owner");
  await device.clicks("Already have an account? Sign in");
  await device.fills("Email", email);
  await device.fills("Password", password);
  await device.clicks("Sign in");
  await device.newPage("On the way", ...lines);
  await eventually(() => stored(phone).includes("On the way") && tmpFiles(phone).length === 0).toBe(true);
  return device;
}

test.each(["android", "ios"] as const)(
  "%s: notes outlast an end in the middle of a save",
  async (platform) => {
    const phone = memoryPhone(platform);
    const device = await openWithPage(phone, "Written on a phone");
    await eventually(() => stored(phone)).toContain("Written on a phone");
    // The system ends the app after the new file is written, and before it has its name.
    phone.files.rename = () => new Promise(() => {});
    await device.write(", and cut short");
    await eventually(() => tmpFiles(phone).length).toBeGreaterThan(0);
    phone.files.rename = memoryPhone(platform).files.rename;

    const next = await startAgain(device, phone);
    await next.sees("Written on a phone");
  },
);

test.each(["android", "ios"] as const)(
  "%s: a reminder is scheduled, taken back, and opened with a tap",
  async (platform) => {
    const phone = memoryPhone(platform);
    const device = await openWithPage(phone, "Call home ");
    await device.tab.keyboard.insertText("@[date:2099-01-10|r=0]");
    await eventually(() => phone.scheduled.size).toBe(1);
    await device.press("Backspace");
    await eventually(() => phone.scheduled.size).toBe(0);
    await device.press("Control+z");
    await eventually(() => phone.scheduled.size).toBe(1);
    const [notice] = phone.scheduled.values();
    expect(notice?.body).toContain("Call home");

    await device.newPage("Elsewhere");
    await device.tab.clock.setFixedTime(new Date("2099-01-11"));
    await tell(device, "tap", notice?.item ?? "");
    await eventually(() => device.title()).toBe("On the way");
  },
);

test("a link opens its page at the start, also when it comes twice; without an answer the app opens as usual", async () => {
  const kept = memoryPhone("android");
  const first = await openWithPage(kept, "Here");
  const [, pageId = ""] = /"(page_[^"]+)":\{[^{}]*"title":"On the way"/.exec(stored(kept)) ?? [];
  await first.newPage("Latest");
  await eventually(() => stored(kept)).toContain("Latest");

  const link = `norvi://page/${pageId}?ws=personal`;
  kept.links.launch = async () => link;
  const second = await startAgain(first, kept);
  await eventually(() => second.title()).toBe("On the way");
  await tell(second, "link", link);
  await tell(second, "link", "https://other.example/page/page_home");
  expect(await second.title()).toBe("On the way");

  kept.links.launch = () => new Promise(() => {});
  const third = await startAgain(second, kept);
  await third.tab.locator(".page-title-input").waitFor();
});

test("what leaves as a file goes through the share sheet", async () => {
  const phone = memoryPhone("ios");
  const device = await openWithPage(phone, "To take along");
  await device.clicks("Page");
  await device.clicks("Export as Markdown", "menuitem");
  await eventually(() => phone.saved.map(({ name, content }) => [name, content])).toEqual([
    ["On the way.md", "# On the way\n\nTo take along\n"],
  ]);
});

test("back from Google the app says why nobody is signed in, and only while somebody waits for it", async () => {
  const device = await openPhone(memoryPhone("android"));
  await device.tab.goto(serverUrl);
  await device.sees("Welcome to Ruvel");
  const back = `https://${new URL(serverUrl).host}/auth/google/done?google_error=signups_closed`;
  const refusal = "Sign-ups are closed on this server. Ask for an invitation.";
  await tell(device, "link", back);
  expect(await device.tab.getByText(refusal).count()).toBe(0);
  await device.tab.evaluate(() =>
    localStorage.setItem("ruvel-google-pending", JSON.stringify({ verifier: "v" })),
  );
  await tell(device, "link", back);
  await device.sees(refusal);
});
