import { useEffect, useEffectEvent, useState } from "react";
import { errorText } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { recallNotesKey } from "../../cloud/vault/notesKeyCache.ts";

/** The notes key that this device holds for the signed-in person, once it was looked for. */
export function useNotesKey(userId: string | undefined) {
  const [found, setFound] = useState<{ userId: string; key: CryptoKey | null } | null>(null);
  useEffect(() => {
    let isWanted = true;
    if (userId) {
      void recallNotesKey(userId)
        .catch(() => null)
        .then((key) => {
          if (isWanted) setFound({ userId, key });
        });
    }
    return () => {
      isWanted = false;
    };
  }, [userId]);
  const isLookedUp = found !== null && found.userId === userId;
  return {
    isLookedUp,
    key: isLookedUp ? found.key : null,
    setKey: (key: CryptoKey) => userId && setFound({ userId, key }),
  };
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
