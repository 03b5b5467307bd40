/*
 * Mounts a part of the shell in a real React root for tests, inside an account context that stands
 * for a signed-in person. testTeam builds a workspace record to pass in; showInShell draws and
 * hideShell takes down, sharing one root and one host at module level, so one part is on screen at
 * a time.
 */
import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { ApiClient } from "../api/apiClient.ts";
import type { Member, Role, TeamRecord, UserRecord } from "../api/contract/records.ts";
import { Account } from "../cloud/account/account.ts";
import { AccountContext, type AccountContextValue } from "../cloud/account/accountContext.ts";
import { Tooltips } from "../ui/Tooltips.tsx";

/** What tests of the shell draw its parts with. */

export const testUser: UserRecord = {
  id: "usr_sara",
  name: "Sara",
  email: "sara@example.com",
  emailVerified: true,
  hasPassword: true,
  googleOff: false,
};

/**
 * The lower-cased name makes the id, so "Sara" becomes usr_sara and matches testUser.
 */
const testMember = (name: string, role: Role): Member => ({
  id: `usr_${name.toLowerCase()}`,
  name,
  email: `${name.toLowerCase()}@example.com`,
  role,
});

/** A workspace in which Sara has a role, beside Omar the admin, Layla the member and Tom the viewer. */
export function testTeam(role: Role, rest: Partial<TeamRecord> = {}): TeamRecord {
  // Olga joins only when Sara is not the owner, so the default team has exactly one owner: four
  // members for "owner", five otherwise.
  const members = [
    testMember("Sara", role),
    ...(role === "owner" ? [] : [testMember("Olga", "owner")]),
    testMember("Omar", "admin"),
    testMember("Layla", "member"),
    testMember("Tom", "viewer"),
  ];
  return {
    id: "team_1",
    name: "Design",
    kind: "team",
    role,
    canWrite: role !== "viewer",
    encrypted: false,
    createdAt: 1,
    requiredAddons: [],
    members,
    invites: [],
    ...rest,
  };
}

let root: Root | undefined;
let host: HTMLElement | undefined;

/** Draws a part of the shell for a signed-in person. */
export function showInShell(part: React.ReactNode, account: Partial<AccountContextValue> = {}): void {
  hideShell();
  host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
  // React only schedules this draw, so the part may not be in the document yet when showInShell
  // returns.
  root.render(
    <>
      <TestShell account={account}>{part}</TestShell>
      <Tooltips />
    </>,
  );
}

function TestShell({
  account,
  children,
}: {
  account: Partial<AccountContextValue>;
  children: React.ReactNode;
}) {
  const [real] = useState(() => new Account({ api: new ApiClient("token") }));
  // Later spreads win, so what a test passes in account replaces even the user and refreshTeam set
  // here.
  const value = { ...real, ...real.getState(), user: testUser, refreshTeam: async () => {}, ...account };
  return <AccountContext value={value}>{children}</AccountContext>;
}

export function hideShell(): void {
  root?.unmount();
  host?.remove();
  root = undefined;
}
