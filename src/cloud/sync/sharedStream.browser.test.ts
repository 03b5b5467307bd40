import { afterEach, expect, test, vi } from "vitest";
import { SharedStream } from "./sharedStream.ts";

let count = 0;
let isServerThere = true;
let tabs: { stream: SharedStream }[] = [];
afterEach(() => {
  for (const { stream } of tabs) stream.close();
  tabs = [];
});

/** A tab of this browser, the connections that it made, and what it heard. */
function openTab(workspace: string, silence = 60_000) {
  const connections: ReadableStreamDefaultController<Uint8Array>[] = [];
  const heard: string[] = [];
  const send = (name: string, data: object) =>
    connections
      .at(-1)
      ?.enqueue(new TextEncoder().encode(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`));
  const stream = new SharedStream(
    workspace,
    {
      connect: async (signal) => {
        if (!isServerThere) throw new Error("away");
        const body = new ReadableStream<Uint8Array>({
          start(connection) {
            connections.push(connection);
            signal.addEventListener("abort", () => connection.error(new Error("aborted")));
          },
        });
        send("hello", { connectionId: `con_${count++}` });
        return new Response(body);
      },
      onEvent: (name, data) => heard.push(`${name} ${Object.values(data as object)}`.trim()),
      onLost: () => heard.push("lost"),
      onRefused() {},
    },
    { idle: 60_000, answer: 10_000, silence, firstPause: 1, longestPause: 10 },
  );
  stream.open();
  const tab = { stream, connections, heard, send };
  tabs.push(tab);
  return tab;
}

test("one tab connects for all, and another goes on when it ends", async () => {
  const [first, ...others] = Array.from({ length: 4 }, () => openTab("shared"));
  /** The newest greeting, unless another event is named. */
  const all = (event?: string) =>
    vi.waitFor(() => {
      for (const { heard } of others) expect(heard.at(-1)).toBe(event ?? `hello con_${count - 1}`);
    });
  await all();
  first?.send("changed", { seq: 7 });
  await all("changed 7");
  others.push(openTab("shared"));
  const stranger = openTab("other");
  await vi.waitFor(() => expect(stranger.heard).toHaveLength(1));
  await vi.waitFor(() => expect(others.at(-1)?.heard).toEqual([expect.stringMatching(/^hello/)]));
  expect([first, ...others].flatMap((tab) => tab?.connections)).toHaveLength(1);

  first?.stream.close();
  await all();
  const next = others.find(({ connections }) => connections.length > 0);
  next?.send("changed", { seq: 8 });
  await all("changed 8");
  const cut = () => next?.connections.at(-1)?.error(new Error("cut"));
  cut();
  await all();
  expect(others.some(({ heard }) => heard.includes("lost"))).toBe(false);
  isServerThere = false;
  cut();
  await vi.waitFor(() => expect(others.every(({ heard }) => heard.includes("lost"))).toBe(true));
  isServerThere = true;
  await all();
});

test("a tab that is looked at takes over from one that sleeps", async () => {
  const sleeper = openTab("asleep", 1500);
  const other = openTab("asleep", 1500);
  // The greeting comes by itself, and once more when it was asked for just then.
  await vi.waitFor(() => expect(other.heard).not.toHaveLength(0));
  expect(other.connections).toHaveLength(0);
  await vi.waitFor(() => expect(other.connections).toHaveLength(1), { timeout: 10_000 });
  // Awake again, it hears the other one.
  other.send("changed", { seq: 9 });
  await vi.waitFor(() => expect(sleeper.heard.at(-1)).toBe("changed 9"));
});
