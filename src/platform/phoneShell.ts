import type { Unsubscribe } from "./desktopBridge.ts";

export interface PhoneNotice {
  id: number;
  title: string;
  body: string;
  item: string;
}

export interface PhoneShell {
  readonly platform: "android" | "ios";

  /** Text files in the app's own data folder; paths like "notes/media/<hash>". */
  files: {
    /** The text of a file; a missing one rejects with PhoneFileError, here and below. */
    read(path: string): Promise<string>;
    /** Writes a text as UTF-8, making missing folders; resolves once written. */
    write(path: string, text: string): Promise<void>;
    /** Renames a file; may fail when the target exists. */
    rename(from: string, to: string): Promise<void>;
    /** Deletes a file. */
    remove(path: string): Promise<void>;
    /** Resolves when the file exists, rejects when it is missing. */
    stat(path: string): Promise<void>;
  };

  notifications: {
    /** Asks the person; true when notifications are allowed. */
    requestPermission(): Promise<boolean>;
    /** Shows a notification at once. */
    show(notice: PhoneNotice): Promise<void>;
    /** Has the system show notifications at a time (ms), also while the app is closed. */
    schedule(notices: (PhoneNotice & { at: number })[], exact: boolean): Promise<void>;
    /** Ids of the scheduled notifications not yet shown. */
    pending(): Promise<number[]>;
    /** Takes scheduled notifications back. */
    cancel(ids: number[]): Promise<void>;
    /** Whether the system allows alarms at an exact time; always true on iOS. */
    exactAllowed(): Promise<boolean>;
    /** A notification was tapped, also the one that started the app. */
    onTap(callback: (item: string) => void): Unsubscribe;
  };

  /** Pushes from the server; used on iOS only. */
  push: {
    /** Asks the person; true when granted. */
    requestPermission(): Promise<boolean>;
    /** Registers this phone; the token comes through onToken. */
    register(): Promise<void>;
    onToken(callback: (token: string) => void): Unsubscribe;
    /** A push arrived while the app is in front. */
    onReceived(callback: (item: string) => void): Unsubscribe;
    /** A push was tapped, also the one that started the app. */
    onTap(callback: (item: string) => void): Unsubscribe;
  };

  links: {
    /** The link that started the app, once per start; null without one. */
    launch(): Promise<string | null>;
    /** A link that opened the running app; never the launch link again. */
    onOpen(callback: (link: string) => void): Unsubscribe;
  };

  /** Offers a file made by the interface (export, download) through the share sheet. */
  saveFile(name: string, content: Blob): Promise<void>;
}

/** A missing file. */
export class PhoneFileError extends Error {
  readonly code = "OS-PLUG-FILE-0008";
  constructor(path: string) {
    super(`${path} does not exist`);
  }
}
