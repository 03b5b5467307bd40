import { spawn } from "node:child_process";
import { mkdir } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import type { SystemPrograms } from "./operations/hostOperations.ts";
import { writeWhole } from "./operations/writeWhole.ts";

/** After this time a program that still runs has taken what it was given. */
const patience = 3000;

/** Starts a program with a list of arguments, never through a command shell; rejects when it ends with a failure. */
function start(program: string, ...args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: "ignore", detached: true });
    setTimeout(resolve, patience).unref();
    child.once("error", reject);
    child.once("exit", (code) => (code ? reject(new Error(`${program} ended with ${code}`)) : resolve()));
    child.unref();
  });
}

/**
 * An argument in an `Exec` line, which knows two kinds of escapes, one within the other. Where there is no desktop
 * environment, `xdg-open` takes quotes for a part of the name: they stand only where they are needed.
 */
export function quoted(text: string): string {
  const escaped = text.replaceAll("%", "%%");
  if (/^[\w%+,./:=@-]+$/.test(text)) return escaped;
  return `"${escaped.replace(/["`$\\]/g, "\\$&").replaceAll("\\", "\\\\")}"`;
}

const linux: SystemPrograms = {
  openAddress: (address) => start("xdg-open", address),
  openFile: (path) => start("xdg-open", path),
  showInFolder: (path) =>
    start(
      "gdbus",
      ...["call", "--session", "--dest", "org.freedesktop.FileManager1"],
      ...["--object-path", "/org/freedesktop/FileManager1"],
      ...[
        "--method",
        "org.freedesktop.FileManager1.ShowItems",
        JSON.stringify([pathToFileURL(path).href]),
        "",
      ],
      // Not every file manager can point at a file.
    ).catch(() => start("xdg-open", dirname(path))),
  async registerLinks(program, args) {
    const folder = join(process.env.XDG_DATA_HOME || join(homedir(), ".local/share"), "applications");
    await mkdir(folder, { recursive: true });
    const entry = [
      "[Desktop Entry]",
      "Type=Application",
      "Name=Ruvel",
      `Exec=${[program, ...args].map(quoted).join(" ")} %u`,
      "NoDisplay=true",
      "MimeType=x-scheme-handler/norvi;",
    ];
    await writeWhole(join(folder, "ruvel.desktop"), `${entry.join("\n")}\n`);
    await start("xdg-mime", "default", "ruvel.desktop", "x-scheme-handler/norvi");
  },
};

const mac: SystemPrograms = {
  openAddress: (address) => start("open", address),
  openFile: (path) => start("open", path),
  showInFolder: (path) => start("open", "-R", path),
  // Only programs with a bundle can take links there.
  registerLinks: async () => {},
};

const windows: SystemPrograms = {
  openAddress: (address) => start("rundll32.exe", "url.dll,FileProtocolHandler", address),
  openFile: (path) => start("rundll32.exe", "url.dll,FileProtocolHandler", path),
  // It ends with 1 also when all is well.
  showInFolder: (path) => start("explorer.exe", `/select,${path}`).catch(() => {}),
  async registerLinks(program, args) {
    const place = "HKCU\\Software\\Classes\\norvi";
    const command = [program, ...args, "%1"].map((part) => `"${part}"`).join(" ");
    await start("reg.exe", "add", place, "/v", "URL Protocol", "/d", "", "/f");
    await start("reg.exe", "add", `${place}\\shell\\open\\command`, "/ve", "/d", command, "/f");
  },
};

export const systemPrograms: SystemPrograms =
  { darwin: mac, win32: windows }[process.platform as string] ?? linux;
