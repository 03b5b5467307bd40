import { resolve } from "node:path";
import { type ModelSettings, readModelSettings } from "./modelSettings.ts";

/** How one server runs; `readSettings` takes it from the environment. */
export interface Settings extends ModelSettings {
  host: string;
  /** 0 takes any free port. */
  port: number;
  /** Address that people use, without "/" at the end; empty for localhost and the port. */
  publicUrl: string;
  dataFolder: string;
  /** The built interface. */
  webFolder: string;
  /** Take the client's address from the header that a proxy adds. */
  trustProxy: boolean;
  signups: "open" | "invite";
  /** "folder", an smtp:// or smtps:// address, or empty for no e-mail. */
  mail: string;
  mailFrom: string;
  google: { id: string; secret: string; issuer: string } | null;
  /** The gateway that brings notifications to phones. */
  push: { url: string; key: string } | null;
  /** The service that finds photos for covers. */
  photos: { url: string; key: string } | null;
  /** Where sites and shared pages stand, without "/" at the end; a host of its own keeps them apart from the interface. */
  sitesUrl: string;
  /** File storage for each workspace, in bytes. */
  quota: number;
  /** Version of downloads/android.apk; empty offers no update. */
  androidVersion: string;
  /** Who runs this server, as the pages on terms and privacy name them. */
  operator: string;
  /** Opens the test interface; refused unless the server listens on loopback. */
  test: boolean;
  /** Makes devices take the state of a restored backup. */
  restored: boolean;
  /** Whether the log goes to the standard output. */
  printLog: boolean;
}

const defaultSettings: Settings = {
  host: "127.0.0.1",
  port: 8080,
  publicUrl: "",
  dataFolder: "./data",
  webFolder: "./web",
  trustProxy: false,
  signups: "open",
  mail: "",
  mailFrom: "",
  google: null,
  push: null,
  photos: null,
  ai: null,
  speech: null,
  supportChat: false,
  operatorToken: "",
  sitesUrl: "",
  quota: 10 * 1024 ** 3,
  androidVersion: "",
  operator: "",
  test: false,
  restored: false,
  printLog: true,
};

const loopbackHosts = ["127.0.0.1", "::1", "localhost"];

/** Reads the settings, and throws a sentence that names the first one that cannot be used. */
export function readSettings(env: NodeJS.ProcessEnv, programArguments: string[] = []): Settings {
  const text = (name: string, otherwise = "") => env[`RUVEL_${name}`]?.trim() || otherwise;
  const isOn = (name: string) => ["1", "on", "true", "yes"].includes(text(name).toLowerCase());
  const number = (name: string, otherwise: number) => {
    const value = Number(text(name, String(otherwise)));
    if (!Number.isSafeInteger(value) || value < 0) throw new Error(`RUVEL_${name} must be a whole number.`);
    return value;
  };
  const choice = <const Choice extends string>(
    name: string,
    choices: readonly [Choice, ...Choice[]],
  ): Choice => {
    const value = text(name, choices[0]);
    const found = choices.find((option) => option === value);
    if (!found) throw new Error(`RUVEL_${name} must be one of: ${choices.join(", ")}.`);
    return found;
  };
  return {
    host: text("HOST", defaultSettings.host),
    port: number("PORT", defaultSettings.port),
    publicUrl: text("PUBLIC_URL"),
    dataFolder: text("DATA", defaultSettings.dataFolder),
    webFolder: text("WEB", defaultSettings.webFolder),
    trustProxy: isOn("TRUST_PROXY"),
    signups: choice("SIGNUPS", ["open", "invite"]),
    mail: text("MAIL"),
    mailFrom: text("MAIL_FROM"),
    google: text("GOOGLE_ID")
      ? {
          id: text("GOOGLE_ID"),
          secret: text("GOOGLE_SECRET"),
          issuer: text("GOOGLE_ISSUER", "https://accounts.google.com"),
        }
      : null,
    push: text("PUSH_URL") ? { url: text("PUSH_URL"), key: text("PUSH_KEY") } : null,
    photos: text("PHOTO_KEY")
      ? { url: text("PHOTO_URL", "https://api.unsplash.com"), key: text("PHOTO_KEY") }
      : null,
    ...readModelSettings({ text, number, isOn }),
    sitesUrl: text("SITES_URL"),
    quota: number("QUOTA", defaultSettings.quota),
    androidVersion: text("ANDROID_VERSION"),
    operator: text("OPERATOR"),
    test: isOn("TEST"),
    restored: programArguments.includes("--restored"),
    printLog: true,
  };
}

/** Fills in what was left open, and refuses settings that contradict each other. */
export function completeSettings(given: Partial<Settings>): Settings {
  const settings = { ...defaultSettings, ...given };
  if (settings.test && !loopbackHosts.includes(settings.host)) {
    throw new Error("RUVEL_TEST opens the server to everybody: it works only while RUVEL_HOST is 127.0.0.1.");
  }
  if (settings.mail && settings.mail !== "folder" && !/^smtps?:\/\//.test(settings.mail)) {
    throw new Error('RUVEL_MAIL must be "folder" or an address that begins with smtp:// or smtps://.');
  }
  for (const [name, url] of [
    ["PUBLIC", settings.publicUrl],
    ["SITES", settings.sitesUrl],
  ]) {
    if (url && !(/^https?:\/\//.test(url) && URL.canParse(url))) {
      throw new Error(`RUVEL_${name}_URL must be an address that begins with http:// or https://.`);
    }
  }
  if (settings.publicUrl && !/^https?:\/\/[^/?#]+\/*$/.test(settings.publicUrl)) {
    throw new Error("RUVEL_PUBLIC_URL cannot have a path: Ruvel needs a host name or a port of its own.");
  }
  return {
    ...settings,
    publicUrl: settings.publicUrl.replace(/\/+$/, ""),
    sitesUrl: settings.sitesUrl.replace(/\/+$/, ""),
    dataFolder: resolve(settings.dataFolder),
    webFolder: resolve(settings.webFolder),
  };
}
