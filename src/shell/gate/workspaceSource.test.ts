import { afterEach, expect, test, vi } from "vitest";
import type { TeamRecord } from "../../api/contract/records.ts";
import { workspaceSource } from "./workspaceSource.ts";

afterEach(() => vi.unstubAllGlobals());

const cloud: TeamRecord = {
  id: "team_1",
  name: "My space",
  kind: "personal",
  role: "owner",
  canWrite: true,
  encrypted: false,
  createdAt: 1,
  requiredAddons: [],
};

test.each([
  ["1", true],
  ["sealing", false],
  [null, false],
])(
  "when a server calls private notes readable and the device remembers %j, they go out sealed: %s",
  (mark, isSealed) => {
    vi.stubGlobal("localStorage", {
      getItem: (key: string) => (key === "norvi-sealed:team_1" ? mark : null),
    });
    const account = { activeTeam: cloud, activeSpace: null, cloudTeam: cloud } as unknown as Parameters<
      typeof workspaceSource
    >[0];
    expect(workspaceSource(account, "usr_1", null)).toMatchObject({
      kind: "team",
      team: { encrypted: isSealed },
    });
  },
);
