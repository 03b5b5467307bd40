import { desktopFailures } from "../../src/platform/desktopFailures.ts";

/** The forms of what pages name. Nothing else ever becomes part of a path, a command or an address. */
const forms = {
  storageKey: /^[A-Za-z0-9_-]{1,200}$/,
  hash: /^[0-9a-f]{64}$/,
  fileId: /^file_[0-9a-f]{32}$/,
  cachedName: /^[0-9a-f]{64}(\.[a-z0-9]{1,10})?$/,
  /** Of pages, workspaces, templates and shares. */
  id: /^[A-Za-z0-9_-]{1,100}$/,
  arabicWord: /^[\u0621-\u0652\u0670-\u06d3]{1,100}$/,
  addonId: /^[a-z0-9-]{3,40}$/,
  version: /^\d{1,9}\.\d{1,9}\.\d{1,9}$/,
  addonPath: /^(?!\.{1,2}(\/|$))[\w.-]+(\/(?!\.{1,2}(\/|$))[\w.-]+)*$/,
} as const;

export type FormName = keyof typeof forms;

export function hasForm(value: unknown, form: FormName): value is string {
  return typeof value === "string" && forms[form].test(value);
}

/** The value, if it has the form; otherwise this throws, and nothing happens. */
export function checked(value: unknown, form: FormName): string {
  if (!hasForm(value, form)) throw new Error(desktopFailures.refused.message);
  return value;
}

const longestName = 120;

/** A file's name as a label: without folders, invisible signs and whatever a system would take badly. */
export function cleanFileName(name: unknown): string {
  const label = String(name)
    .normalize()
    .replace(/[/\\:*?"<>|]/g, " ")
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, "")
    .replace(/\s+/g, " ")
    .replace(/^[\s.]+|[\s.]+$/g, "");
  const [ending = ""] = /\.[^.\s]{1,10}$/.exec(label) ?? [];
  const start = label.slice(0, label.length - ending.length);
  // Names that Windows keeps for devices.
  const isDevice = /^(con|prn|aux|nul|com\d|lpt\d)$/i.test(start.split(".")[0] ?? "");
  return (
    `${isDevice ? "_" : ""}${[...start].slice(0, longestName - ending.length).join("")}${ending}` || "file"
  );
}

/** An address that may be opened outside the interface, as it was understood; null for any other. */
export function outsideAddress(address: unknown): string | null {
  if (typeof address !== "string" || !URL.canParse(address)) return null;
  const { protocol, href } = new URL(address);
  return ["http:", "https:", "mailto:", "tel:"].includes(protocol) ? href : null;
}
