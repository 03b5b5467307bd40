import { useAccount } from "../account/accountContext.ts";

/** Who asks, and from which workspace. */
export function useSupport() {
  const { api, user, activeTeam, cloudTeam, notify } = useAccount();
  const team = activeTeam ?? cloudTeam;
  const email = user?.email ?? "";
  return {
    api,
    notify,
    email,
    /** Left out of requests when there is no workspace on the server. */
    teamId: team?.id,
    workspace: team ? `${team.name} (${team.id})` : "personal, on this device",
    answerNote: `We answer by email at ${email}`,
  };
}

export interface SentTicket {
  ticket: { id: string };
}
