import { expect, test, vi } from "vitest";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import { memoryPhone } from "../../platform/memoryPhone.ts";
import { createDesktopStorage } from "./desktopStorage.ts";
import { unreadableNotes } from "./deviceStorage.ts";
import { createPhoneStorage } from "./phoneStorage.ts";

const file = "notes/norvi-workspace%3Aann.json";
const picture = (name: string) => `data:image/png;base64,${btoa(name)}`;
const read = async (storage: { read(key: string): Promise<{ value: unknown }> }, key = "ann") =>
  (await storage.read(key)).value;

test("phone: saves at once end with the newest, also when the system cannot rename over a file", async () => {
  const phone = memoryPhone("android");
  const storage = createPhoneStorage(phone.files);
  phone.fail("rename", new Error("target exists"));
  await Promise.all([
    storage.write("ann", { text: 1 }),
    storage.write("ann", { text: 2 }),
    storage.writeNow("ann", { text: 3 }, []),
  ]);
  expect([...phone.stored]).toEqual([[file, '{"text":3}']]);
});

test("phone: the good copy stays when its successor is not there", async () => {
  const phone = memoryPhone("android");
  const storage = createPhoneStorage(phone.files);
  await storage.write("ann", { text: 1 });
  phone.fail("rename", new Error("the system is busy"));
  phone.fail("stat", new Error("no such file"));
  await expect(storage.write("ann", { text: 2 })).rejects.toThrow();
  expect(phone.stored.get(file)).toBe('{"text":1}');
});

test.each([
  ["nothing stored", {}, null],
  ["an interrupted first save", { [`${file}.tmp`]: '{"te' }, null],
  ["an end between two steps of a save", { [`${file}.tmp`]: '{"text":2}' }, { text: 2 }],
  ["an end before the last step", { [file]: '{"text":1}', [`${file}.tmp`]: '{"text":2}' }, { text: 1 }],
])("phone: %s", async (_name, stored, value) => {
  const phone = memoryPhone("ios");
  for (const [path, text] of Object.entries(stored)) phone.stored.set(path, text as string);
  expect(await read(createPhoneStorage(phone.files))).toEqual(value);
});

test("phone: what cannot be read is an error, never “nothing stored”", async () => {
  const phone = memoryPhone("android");
  const storage = createPhoneStorage(phone.files);
  phone.stored.set(file, "{broken");
  await expect(storage.read("ann")).rejects.toThrow(unreadableNotes);
  phone.stored.set(file, "{}");
  phone.fail("read", new Error("Could not read it (500)"));
  await expect(storage.read("ann")).rejects.toThrow(unreadableNotes);
});

test("phone: pictures live in files of their own; one that is lost keeps its reference", async () => {
  const phone = memoryPhone("android");
  const storage = createPhoneStorage(phone.files);
  const value = { cover: picture("a"), text: `see ${picture("b")} here`, again: picture("a") };
  await storage.write("ann", value);
  expect(phone.stored.size).toBe(3);
  expect(phone.stored.get(file)).not.toContain("data:");
  expect(await read(createPhoneStorage(phone.files))).toEqual(value);

  const lost = [...phone.stored.keys()].find((path) => phone.stored.get(path) === picture("b")) ?? "";
  phone.stored.delete(lost);
  vi.spyOn(console, "error").mockImplementation(() => {});
  const text = `see norvi-media:${lost.slice(-64)} here`;
  expect(await read(createPhoneStorage(phone.files))).toEqual({ ...value, text });
});

test("desktop: a save that is still preparing pictures does not undo the last one of a closing window", async () => {
  const desktop = memoryDesktop();
  const storage = createDesktopStorage(desktop.window());
  const older = storage.write("ann", { text: 1, cover: picture("a") });
  await storage.writeNow("ann", { text: 2, cover: picture("a") }, []);
  await older;
  expect(await read(createDesktopStorage(desktop.window()))).toEqual({ text: 2, cover: picture("a") });
  desktop.fail("saveWorkspaceNow", "full");
  await expect(storage.writeNow("ann", {}, [])).rejects.toThrow();
});
