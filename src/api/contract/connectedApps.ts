import type { Id } from "./records.ts";

/** An app outside that asks for access to somebody's notes. */
export interface AppDescription {
  /** As it calls itself. */
  name: string;
  /** Where the browser returns to. */
  redirectHost: string;
}

/** An app that was given it. */
export interface ConnectedApp {
  id: Id;
  name: string;
  /** Whether it can also open encrypted notes. */
  encryptedNotes: boolean;
}
