import type { GivenFile, HostEvents, HostOperations } from "../operations/hostOperations.ts";

/*
 * How a page and the program speak. A call is JSON, as is its answer; files in either stand as `{ file: <number> }`
 * and travel beside it. What follows a call on the next line is its last argument: as a text within the JSON, all the
 * notes of a closing window would hold it open much longer.
 */

export interface Call {
  /** 0 where nobody waits for an answer. */
  id: number;
  /** `<room>.<operation>`. */
  op: string;
  args: unknown[];
}

/** What stands for a file, by its number among those of the call or the answer. */
export interface FilePlace {
  file: number;
}

/** What the script in the page is started with. */
export interface PageSettings {
  origin: string;
  /** The rooms that this program has. */
  rooms: (keyof HostOperations)[];
  language: "en" | "ar";
  /** Taken as the server on record: whatever stands there already, or only when nothing does. */
  server?: { address: string; always: boolean };
}

/** The page's end of the line; the program calls it. */
export interface PageEnd {
  answer(id: number, value: unknown, error?: string): void;
  hear(event: string, args: unknown[]): void;
  /** A file of a call that is under way, once. */
  takeFile(call: number, file: number): Blob | undefined;
  /** The field into which the files of an answer are put. */
  fieldFor(call: number): HTMLInputElement;
  server(): string | null;
  /** Ends when the page has saved in the ordinary way. */
  prepareClosing(): Promise<void>;
}

/** An operation as the page sees it: files and bytes are `Blob`s there. */
type InPage<Value> = Value extends GivenFile
  ? Blob
  : Value extends (...args: infer Args) => Promise<infer Result>
    ? (...args: { [Place in keyof Args]: InPage<Args[Place]> }) => Promise<InPage<Result>>
    : Value extends object
      ? { [Name in keyof Value]: InPage<Value[Name]> }
      : Value;

export type PageOperations = { [Room in keyof HostOperations]: InPage<HostOperations[Room]> };

/** What windows ask for themselves: the room "window", which is always there. */
export interface WindowOperations {
  open(pageId?: string, ws?: string): Promise<void>;
  close(): Promise<void>;
  capture(): Promise<string>;
  /** The window came to the front, or shall come there. */
  front(bring?: boolean): Promise<void>;
  reportLanguage(language: "en" | "ar"): Promise<void>;
}

/** What pages hear, from rooms and from outside. */
export interface PageEvents extends HostEvents {
  openPage: [pageId: string, ws: string];
  openShared: [token: string];
  openTemplate: [id: string];
}
