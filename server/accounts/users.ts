import { SqliteError } from "better-sqlite3";
import { z } from "zod";
import type { Account, Id, Ms, UserRecord } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { teamSummaries } from "../teams/teamRecords.ts";
import { avatarAddress } from "./avatars.ts";

export interface UserRow {
  id: Id;
  name: string;
  email: string;
  email_verified: 0 | 1;
  /**
   * Whether the account ever had a confirmed address, this one or an earlier one. Without mails an address
   * counts as verified that nobody confirmed.
   */
  once_confirmed: 0 | 1;
  /** The key of the picture, which is kept apart. */
  avatar: string | null;
  password_hash: string | null;
  google_sub: string | null;
  google_email: string | null;
  google_off: 0 | 1;
  lang: "en" | "ar";
  created_at: Ms;
}

/** What the interface is read in, and mails are written in. */
export const mailLanguage = z.enum(["en", "ar"]);

/** People get their mails in the language that they chose last. */
export function setLanguage({ db }: Pick<ServerContext, "db">, userId: Id, lang: UserRow["lang"]): void {
  db.prepare("UPDATE users SET lang = ? WHERE id = ?").run(lang, userId);
}

type NewUser = Pick<UserRow, "name" | "email" | "email_verified" | "password_hash"> & Partial<UserRow>;

/** Makes an account; throws when the address has one. */
export function createUser({ db, clock }: ServerContext, user: NewUser): UserRow {
  const id = `usr_${randomTail(16)}`;
  const row: UserRow = {
    id,
    avatar: null,
    google_sub: null,
    google_email: null,
    google_off: 0,
    lang: "en",
    created_at: clock.now(),
    once_confirmed: user.email_verified,
    ...user,
  };
  return whileAddressIsFree(() => {
    db.prepare(
      `INSERT INTO users (id, name, email, email_verified, once_confirmed, avatar, password_hash, google_sub,
         google_email, google_off, lang, created_at)
       VALUES (@id, @name, @email, @email_verified, @once_confirmed, @avatar, @password_hash, @google_sub,
         @google_email, @google_off, @lang, @created_at)`,
    ).run(row);
    return row;
  });
}

/** Runs a change that gives an account an address; somebody else may have taken it in the meantime. */
export function whileAddressIsFree<Result>(change: () => Result): Result {
  try {
    return change();
  } catch (error) {
    const isTaken = error instanceof SqliteError && error.message.endsWith("users.email");
    throw isTaken ? new ApiError("email_taken") : error;
  }
}

export function findUserByEmail({ db }: ServerContext, email: string): UserRow | undefined {
  return db.prepare<[string], UserRow>("SELECT * FROM users WHERE email = ?").get(email);
}

export function findUser({ db }: ServerContext, id: Id): UserRow | undefined {
  return db.prepare<[Id], UserRow>("SELECT * FROM users WHERE id = ?").get(id);
}

function userRecord(user: UserRow): UserRecord {
  return {
    id: user.id,
    name: user.name,
    email: user.email,
    ...avatarAddress(user.avatar),
    emailVerified: user.email_verified === 1,
    hasPassword: user.password_hash !== null,
    ...(user.google_email ? { google: user.google_email } : {}),
    googleOff: user.google_off === 1,
  };
}

export function accountOf(server: ServerContext, user: UserRow): Account {
  return { user: userRecord(user), teams: teamSummaries(server, user.id) };
}

/** Whether anybody may make an account: always for the first one, who sets the server up. */
export function areSignupsOpen({ db, settings }: ServerContext): boolean {
  return settings.signups === "open" || !db.prepare("SELECT 1 FROM users LIMIT 1").get();
}
