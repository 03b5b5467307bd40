/*
 * Supplies a ready account context to components under test, with one person and one team as
 * defaults.
 */
import type { ReactNode } from "react";
import type { ApiClient } from "../api/apiClient.ts";
import type { TeamRecord, UserRecord } from "../api/contract/records.ts";
import { AccountContext, type AccountContextValue } from "./account/accountContext.ts";

const user = { id: "usr_ann", name: "Ann", email: "ann@example.com" } as UserRecord;
export const testTeam = { id: "team_1", name: "Work", encrypted: false, canWrite: true } as TeamRecord;

/** A signed-in person whose server answers as given, for tests of one dialog. */
export function TestAccount({
  api,
  children,
  ...rest
}: { api: Partial<ApiClient>; children: ReactNode } & Partial<Omit<AccountContextValue, "api">>) {
  // `rest` is spread last, so a test can replace a default, for instance with `user={null}`.
  // Context fields that neither side gives stay undefined behind the cast.
  const value = {
    api,
    user,
    teams: [testTeam],
    activeTeam: testTeam,
    cloudTeam: null,
    notify: () => {},
    ...rest,
  };
  return <AccountContext value={value as unknown as AccountContextValue}>{children}</AccountContext>;
}
