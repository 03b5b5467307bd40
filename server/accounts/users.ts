import type { Id, Ms, UserRecord } from "../../src/api/contract/records.ts";

export interface UserRow {
  id: Id;
  name: string;
  email: string;
  email_verified: 0 | 1;
  avatar: string | null;
  password_hash: string | null;
  google_sub: string | null;
  google_email: string | null;
  google_off: 0 | 1;
  lang: "en" | "ar";
  created_at: Ms;
}

export function userRecord(user: UserRow): UserRecord {
  return {
    id: user.id,
    name: user.name,
    email: user.email,
    ...(user.avatar ? { avatar: user.avatar } : {}),
    emailVerified: user.email_verified === 1,
    hasPassword: user.password_hash !== null,
    ...(user.google_email ? { google: user.google_email } : {}),
    googleOff: user.google_off === 1,
  };
}
