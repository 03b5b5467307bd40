import { useEffect, useEffectEvent, useState } from "react";
import { errorText } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { recallNotesKey } from "../../cloud/vault/notesKeyCache.ts";

/**
 * The notes key that this device holds for the signed-in person, once it was looked for. Another person needs
 * the component made anew. A copy that comes while they are here begins with the notes password: a restored server may
 * have lost that, and no other device could open what is sealed with a key of which it knows nothing.
 */
export function useNotesKey(userId: string, hasCopy = true) {
  /** Undefined until the lookup has answered. */
  const [key, setKey] = useState<CryptoKey | null | undefined>(hasCopy ? undefined : null);
  if (!hasCopy && key !== null) setKey(null);
  const isUnknown = key === undefined;
  useEffect(() => {
    if (isUnknown) void recallNotesKey(userId).then(setKey);
  }, [userId, isUnknown]);
  return { isLookedUp: key !== undefined, key: key ?? null, setKey };
}

/**
 * Has an older, readable copy of private notes encrypted, once there is a key. One try for each key and
 * workspace: a failure says so, and the next connection or start tries again.
 */
export function useEncryptedCopy(team: TeamRecord | null, key: CryptoKey | null): void {
  const { api, upsertTeam, notify } = useAccount();
  const encrypt = useEffectEvent(async (teamId: string) => {
    try {
      upsertTeam((await api.encryptTeam(teamId)).team);
    } catch (error) {
      notify(errorText(error), "error");
    }
  });
  const teamId = team?.kind === "personal" && team.role === "owner" && !team.encrypted ? team.id : null;
  useEffect(() => {
    if (!teamId || !key) return;
    const tryNow = () => void encrypt(teamId);
    tryNow();
    window.addEventListener("online", tryNow);
    return () => window.removeEventListener("online", tryNow);
  }, [teamId, key]);
}
