/**
 * Every failure that the server answers, with its status and the sentence that people read. No names
 * and numbers stand in the sentences, so that the interface can translate them.
 */
export const apiErrors = {
  bad_request: [400, "That request could not be read. Update Ruvel and try again."],
  signed_out: [401, "Sign in again to continue."],
  forbidden: [403, "Your role in this workspace doesn't allow that."],
  view_only: [403, "You have view-only access to this workspace."],
  paused: [403, "This workspace is paused. Your changes stay on this device."],
  email_unconfirmed: [403, "Confirm your email address first."],
  no_team: [404, "This workspace is no longer here, or you are not in it."],
  not_found: [404, "There is nothing at this address."],
  too_large: [413, "This is larger than the server accepts."],
  outdated: [426, "Ruvel was updated. Reload to go on."],
  slow_down: [429, "Too many tries. Wait a little and try again."],
  server_error: [500, "Something went wrong on the server. Try again."],
  busy: [503, "The server is busy. Try again in a moment."],
  disk_full: [507, "The server is out of space. Your change stays on this device."],
  only_yours: [409, "This workspace is only yours. Create a Connected workspace to work with others."],

  bad_email: [400, "Enter a valid email address."],
  short_password: [400, "Use at least 8 characters."],
  signups_closed: [403, "Sign-ups are closed on this server. Ask for an invitation."],
  email_taken: [409, "This email already has an account. Sign in instead."],
  wrong_credentials: [403, "That email or password is not right."],
  password_paused: [
    403,
    "Google sign-in was connected since. Continue with Google, then change your password in Settings to use it again.",
  ],
  wrong_password: [403, "That password is not right."],
  link_expired: [400, "This link has expired. Ask for a new one."],
  not_your_link: [403, "To confirm this address, sign in to the account that it is for."],
  no_email: [409, "This server cannot send email yet. Ask its administrator."],
  no_password: [409, "Add a password first, so that you can still sign in."],
  google_expired: [400, "That Google sign-in took too long. Try again."],
  google_off: [409, "Google sign-in is not set up on this server"],

  bad_name: [400, "Choose a name of up to 80 characters."],
  wrong_name: [400, "The name does not match."],
  already_member: [409, "This person is already in the workspace."],
  invite_gone: [404, "This invitation is no longer valid."],
  encrypted: [403, "This workspace is encrypted. Unlock your notes and try again."],

  not_a_picture: [415, "This is not a picture the server accepts."],
  storage_full: [413, "The workspace's storage is full."],
  notes_full: [413, "This workspace has no room for more notes. Your change stays on this device."],
  no_file: [404, "This file is no longer on the server."],

  lock_exists: [409, "A notes password is already set. Close this and unlock your notes with it."],
  wrong_notes_password: [403, "That notes password is not right"],
  wrong_backup_code: [403, "That backup code is not right"],
  wrong_code: [403, "That code is not right, or it has expired."],
  vault_set: [409, "An email cannot reset this password. Use your backup code."],

  copies_full: [413, "This server has no room left for what you share."],
  template_gone: [404, "This template is no longer shared."],
  support_chat_off: [400, "Support chat isn't available here. Write to us instead."],
  share_gone: [404, "This page is no longer shared."],
  view_only_link: [400, "To let people comment or edit, move the page to a team workspace."],
  link_only_shows: [409, "This link only shows the page. Open it in your browser."],
  slug_taken: [409, "That address is taken. Choose another."],
  bad_slug: [400, "Use letters a to z, digits and dashes."],
  photos_off: [503, "Photo search isn't set up on this server."],
  photos_failed: [502, "Could not load photos."],

  // The agent advises people about their keys after a 401 or 403: what has nothing to do with these is a 409.
  bad_model: [400, "This model isn't offered here."],
  ai_view_only: [409, "You have view-only access to this workspace."],
  ai_email_unconfirmed: [409, "Confirm your email address first."],
  ai_off: [409, "Ruvel AI isn't offered on this server. Use your own API key in the agent's settings."],
  no_search: [409, "Web search isn't set up on this server. Turn it off in the agent's settings."],
  ai_quota: [402, "You have used this month's Ruvel AI. Use your own API key in the agent's settings."],
  ai_setup: [409, "Ruvel AI isn't set up correctly on this server."],
  ai_failed: [502, "Ruvel AI is not answering. Try again."],
  voice_off: [400, "Voice isn't set up on this server. Add your own API keys in Settings."],
  voice_failed: [502, "The speech service is not answering. Try again."],
  encrypted_chats: [409, "Chats of encrypted workspaces stay on the device."],
  owns_teams: [409, "This person owns a workspace with others. It needs another owner first."],
  unknown_app: [400, "This app is not known here. Add the connector again."],

  integrations_full: [409, "This workspace has as many of these as the server accepts. Remove one first."],
  bad_webhook: [400, "Use a public https address."],
  bad_key: [401, "This key does not work. Make a new one in the integration's settings."],
  read_only_key: [403, "This key may only read."],
  page_locked: [409, "This page is locked against edits in Ruvel."],
} as const satisfies Record<string, readonly [status: number, sentence: string]>;

/**
 * The union of the keys of `apiErrors`, so a new entry adds its code here without a second list to
 * keep. `satisfies` checks that each entry is a status with a sentence but, unlike a type
 * annotation, keeps the keys literal: annotated as a `Record<string, …>`, this type would be plain
 * `string`. `as const` keeps the values literal as well, so `apiErrors.no_team[0]` has the type
 * 404, not number. Renaming a key changes this type, yet `waitText` compares with a bare
 * "slow_down" and gets no compile error from it, because `ApiError.code` is a `string`.
 */
export type ApiErrorCode = keyof typeof apiErrors;

/** What a failed request answers. */
export interface ApiFailure {
  /**
   * Carries the sentence for people and cannot identify the failure: `view_only` and
   * `ai_view_only` share one sentence while their statuses are 403 and 409, so a program has to
   * tell them apart by `code`. A sentence from `apiErrors` is looked up whole by `inArabic`, so a
   * new wording without its entry in the Arabic dictionary fails the test of this table. That is
   * also why a waiting time travels in `retryAfter` and not inside the text.
   */
  error: string;
  /**
   * Typed as `string` and not as `ApiErrorCode`, so a reader has to cope with a code that it
   * doesn't know. `waitText` in apiError.ts acts on "slow_down" alone and then reads `retryAfter`:
   * 150 seconds are rounded up to 3 minutes, 3600 give 60 minutes, and 3601 become 61 minutes and
   * so 2 hours. At 60 seconds or less, or without the number, it returns null and `errorText`
   * shows the error's own message. `isOfflineError` goes by the status instead, so an `ApiError`
   * with the 503 of `busy` counts as a server out of reach for now.
   */
  code: string;
  /** The same sentence again, for clients that read this key. */
  message: string;
  /** Seconds to wait. */
  retryAfter?: number;
}
