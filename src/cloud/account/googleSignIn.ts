import { ApiError } from "../../api/apiError.ts";
import { readLanguage } from "../../i18n/language.ts";
import { serverBaseUrl, webOrigin } from "../../platform/serverAddress.ts";
import { readStored, writeStored } from "./accountStorage.ts";

/** Where the notes of a new account live. */
export type NotesHome = "private" | "cloud";

/** A Google sign-in under way: what is needed to finish it when the person comes back. */
export interface PendingGoogleSignIn {
  verifier: string;
  home?: NotesHome;
  inviteToken?: string;
}

const messages: Record<string, string> = {
  cancelled: "",
  expired: "That Google sign-in took too long. Try again.",
  signups_closed: "Sign-ups are closed on this server. Ask for an invitation.",
  email_unverified:
    "Google hasn't confirmed this email address yet. Confirm it with Google, or sign up with your email.",
  closed: "The Google window was closed before the sign-in finished.",
  disconnected:
    "Google sign-in is turned off for this account. Sign in with your email and password, then turn it back on in Settings.",
};

export function googleSignInError(failure: string): ApiError {
  const message =
    messages[failure] ?? "Google sign-in didn't work. Try again, or use your email and password.";
  return new ApiError(400, message, `google_${failure}`);
}

/** Empty for a sign-in that the person gave up: nothing is shown then. */
export function googleSignInMessage(error: unknown): string {
  return error instanceof ApiError ? error.message : "Google sign-in didn't work. Try again.";
}

function base64Url(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replaceAll("=", "");
}

/** A secret for one sign-in and the digest that proves it. */
export async function createPkcePair(): Promise<{ verifier: string; challenge: string }> {
  if (!crypto.subtle) {
    throw new ApiError(0, "Google sign-in needs a server address that begins with https.", "insecure");
  }
  const verifier = base64Url(crypto.getRandomValues(new Uint8Array(32)));
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(verifier));
  return { verifier, challenge: base64Url(new Uint8Array(digest)) };
}

const pendingKey = "ruvel-google-pending";
const tabStorage = () => sessionStorage;

/** In a browser the sign-in belongs to the tab; a phone may start the app anew for the return. */
export function keepPendingGoogleSignIn(pending: PendingGoogleSignIn): boolean {
  return writeStored(pendingKey, pending, window.norviPhone ? undefined : tabStorage);
}

export function takePendingGoogleSignIn(): PendingGoogleSignIn | null {
  for (const storage of [tabStorage, undefined]) {
    const pending = readStored<PendingGoogleSignIn>(pendingKey, storage);
    writeStored(pendingKey, null, storage);
    if (typeof pending?.verifier === "string") return pending;
  }
  return null;
}

/** Whether a sign-in that was started on this device waits for its return. */
export function hasPendingGoogleSignIn(): boolean {
  return [tabStorage, undefined].some((storage) => readStored(pendingKey, storage) !== null);
}

/** The address at which the person signs in with Google. */
export function googleStartAddress(
  challenge: string,
  client: "web" | "phone" | "desktop",
  inviteToken?: string,
): string {
  const query = new URLSearchParams({ challenge, lang: readLanguage() });
  if (inviteToken) query.set("invite", inviteToken);
  query.set("client", client);
  if (client === "web") query.set("return", window.location.pathname + window.location.search);
  return `${serverBaseUrl() || webOrigin()}/api/auth/google/start?${query}`;
}
