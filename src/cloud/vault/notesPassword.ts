import { ApiError } from "../../api/apiError.ts";
import type { NotesLock } from "../../api/contract/records.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { readCachedVault } from "./notesKeyCache.ts";
import { unlockVaultWithPassword, WrongSecretError } from "./vault.ts";

/**
 * Throws when the new password of an account is the one of the person's notes: the server would see it at each
 * sign-in, and could then open them. Whose account it is says the link that was mailed to them, or who is signed in.
 */
export async function refuseNotesPassword(
  api: Pick<ServerClient, "get" | "post">,
  whose: { resetToken: string } | { userId: string },
  password: string,
): Promise<void> {
  const asked =
    "userId" in whose
      ? api.get("/api/notes-lock")
      : api.post("/api/notes-lock/for-reset", { token: whose.resetToken });
  const lock = (await asked.catch(() => null)) as NotesLock | null;
  const vault = lock?.vault ?? ("userId" in whose ? readCachedVault(whose.userId)?.vault : undefined);
  if (!vault) return;
  try {
    await unlockVaultWithPassword(vault, password);
  } catch (error) {
    if (error instanceof WrongSecretError) return;
    // At an http:// address browsers give no means to compare the two.
    if (error instanceof ApiError && error.code === "insecure_address") return;
    throw error;
  }
  throw new ApiError(
    400,
    "This is your notes password, which the server must never see. Choose another one here.",
    "notes_password",
  );
}
