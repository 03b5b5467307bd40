/*
 * Turns method calls into HTTP requests, and their answers into typed values or errors. JSON calls
 * run from a named method through request, exchange and send; uploads and audio enter at exchange,
 * and downloads use send directly because their answer is bytes. The state they share is the
 * token, read anew for each request, and the onUnauthorized callback, which a 401 sets off only if
 * it answers the token still held and the request isn't quiet. Answers that don't have the
 * server's form count as unreachable, so callers take them neither for success nor for a rejected
 * sign-in.
 */
import { type Language, readLanguage } from "../i18n/language.ts";
import { textsFor } from "../i18n/lateTexts.ts";
import { serverBaseUrl } from "../platform/serverAddress.ts";
import { ApiError, unreachable } from "./apiError.ts";
import type { PasswordChanged } from "./contract/integrations.ts";
import type { Account, Id, Invite, Role, ServerConfig, SignIn, TeamRecord } from "./contract/records.ts";
import { jsonBody } from "./jsonBody.ts";
import type { RequestOptions, ServerClient, UploadedFile } from "./serverClient.ts";

interface RawRequest {
  headers?: Record<string, string>;
  body?: BodyInit;
  signal?: AbortSignal;
  keepalive?: boolean;
  /**
   * Called by exchange as soon as the headers are there, before the body is read, and for error
   * statuses as well.
   */
  onHeaders?(headers: Headers): void;
}

export interface InvitePreview {
  teamName: string;
  /** A name, or empty. */
  invitedBy: string;
  role: Role;
  email: string;
  hasAccount: boolean;
}

type TeamAnswer = { team: TeamRecord };

/** A path of the API with its parts encoded: they can come from links that strangers made. */
export function apiPath(strings: TemplateStringsArray, ...parts: string[]): string {
  const encoded = parts.map((part) => {
    // Encoding leaves dots as they are, and a URL drops “.” and “..” as path segments, so the
    // request would reach another address. An empty part would do the same: without its id, the
    // path of a team ends at /api/teams/.
    if (part === "" || part === "." || part === "..") {
      throw new ApiError(404, "There is nothing at this address.", "not_found");
    }
    return encodeURIComponent(part);
  });
  // Joins the fixed pieces and the encoded parts in turn: “/api/teams/”, “a b” and “/encrypt”
  // become /api/teams/a%20b/encrypt.
  return String.raw({ raw: strings }, ...encoded);
}

/** The object that every answer of the server holds; null when it is somebody else's. */
function parse(text: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(text);
    // A number or a quoted string is valid JSON too, but has no fields to read, so it yields null
    // like broken text.
    return typeof value === "object" ? (value as Record<string, unknown> | null) : null;
  } catch {
    return null;
  }
}

/** What the server calls stored files. */
const fileType = /^(image\/|application\/octet-stream)/;

/** Every request of the interface goes through the one client, which carries the sign-in token. */
export class ApiClient implements ServerClient {
  /** Called when the server no longer knows the token that is held now. */
  onUnauthorized: () => void = () => {};

  constructor(public token: string | null) {}

  /** The raw answer of the server. */
  async send(
    method: string,
    path: string,
    { headers = {}, body, signal, keepalive }: RawRequest = {},
  ): Promise<Response> {
    // One leading slash: anything else could lead the token to another host.
    if (!/^\/(?![/\\])[^\\]*$/.test(path)) throw new TypeError(`${path} is no path of the server`);
    // Spread after the caller's headers below, so the token wins over an Authorization given
    // there. Without a token the header is left out.
    const authorization = this.token ? { Authorization: `Bearer ${this.token}` } : undefined;
    let response: Response;
    try {
      response = await fetch(serverBaseUrl() + path, {
        method,
        headers: { ...headers, ...authorization },
        body,
        signal,
        keepalive,
      });
    } catch (error) {
      // A cancelled request keeps its own error, by which callers can tell it from a server that
      // wasn't reached.
      if (signal?.aborted) throw error;
      throw unreachable();
    }
    // What something on the way lacks or refuses says nothing about this person's sign-in and notes.
    const isPage = response.headers.get("Content-Type")?.startsWith("text/html");
    // Other statuses pass: a page with 502 still becomes an error that names its status, and one
    // with 200 is turned down later, by exchange or downloadPath.
    if (isPage && [401, 403, 404, 407, 511].includes(response.status)) throw unreachable();
    return response;
  }

  /** Reads an answer as text; a connection that breaks meanwhile counts as unreachable. */
  private async readText(response: Response, signal?: AbortSignal): Promise<string> {
    try {
      // Of several megabytes browsers make a text faster from all their bytes.
      return new TextDecoder().decode(await response.arrayBuffer());
    } catch (error) {
      if (signal?.aborted) throw error;
      throw unreachable();
    }
  }

  /**
   * Makes the error and leaves the throwing to its caller. On the way it may call onUnauthorized,
   * so call it once for each failed answer.
   */
  private failure(
    response: Response,
    answer: Record<string, unknown> | null,
    sentWith: string | null,
    quiet = false,
  ): ApiError {
    const body = answer ?? {};
    // An answer to an earlier sign-in says nothing about the one held now.
    if (response.status === 401 && !quiet && sentWith && sentWith === this.token) this.onUnauthorized();
    // A body without a sentence of its own, or none that could be parsed, falls back to the
    // status, as in “The server answered with an error (502)”.
    const message =
      typeof body.error === "string" ? body.error : `The server answered with an error (${response.status})`;
    // The whole body goes along, so that details such as retryAfter can still be read from the
    // error.
    return new ApiError(response.status, message, typeof body.code === "string" ? body.code : "error", body);
  }

  /**
   * One full round: send, read, parse, then either the object or a thrown error.
   */
  private async exchange(method: string, path: string, raw: RawRequest, quiet?: boolean): Promise<unknown> {
    // Noted before the first wait, because the token can be replaced until the answer comes. No
    // wait lies between this line and the one in send that reads the token, so both see the same
    // one.
    const sentWith = this.token;
    const response = await this.send(method, path, raw);
    raw.onHeaders?.(response.headers);
    const answer = parse(await this.readText(response, raw.signal));
    // Success needs an object, if only {}. An empty body with status 200 therefore fails.
    if (response.ok) {
      // The sign-in page of a network, or a notice about maintenance: nothing was done.
      if (!answer) throw unreachable();
      return answer;
    }
    // The sentence comes from the server. In English it can be shown without more, too.
    await textsFor("account").catch(() => {});
    // Loading the texts may fail without harm: that error is swallowed above, and the caller gets
    // the one about the request.
    throw this.failure(response, answer, sentWith, quiet);
  }

  async request(
    method: string,
    path: string,
    body?: unknown,
    { quiet, ...rest }: RequestOptions = {},
  ): Promise<unknown> {
    // Without a body nothing is prepared, so no content type is sent either.
    const prepared = body === undefined ? {} : jsonBody(body);
    // Only a promise is waited for. A body that is ready at once reaches fetch before request
    // returns to its caller.
    const json = prepared instanceof Promise ? await prepared : prepared;
    // quiet is kept apart because it only decides what a 401 does; the other options go on towards
    // fetch.
    return this.exchange(method, path, { ...json, ...rest }, quiet);
  }

  get = (path: string, options?: RequestOptions) => this.request("GET", path, undefined, options);
  /**
   * post, patch and put send {} when no body is given; del sends none unless it gets one.
   */
  post = (path: string, body: unknown = {}, options?: RequestOptions) =>
    this.request("POST", path, body, options);
  patch = (path: string, body: unknown = {}) => this.request("PATCH", path, body);
  put = (path: string, body: unknown = {}) => this.request("PUT", path, body);
  del = (path: string, body?: unknown) => this.request("DELETE", path, body);

  /** The answer's form is the server's contract. */
  private async ask<Answer>(answer: Promise<unknown>): Promise<Answer> {
    // A cast for the compiler only: no field is checked here, so a type that doesn't fit the
    // server's answer shows up later, where the value is used.
    return (await answer) as Answer;
  }

  config = () => this.ask<ServerConfig>(this.get("/api/config"));

  /**
   * The language is read at each call, so a change made since the client was created counts.
   */
  signup = (fields: { name: string; email: string; password: string; inviteToken?: string }) =>
    this.ask<SignIn>(this.post("/api/auth/signup", { ...fields, lang: readLanguage() }));
  login = (fields: { email: string; password: string }) =>
    this.ask<SignIn>(this.post("/api/auth/login", { ...fields, lang: readLanguage() }));
  /**
   * With quiet, a 401 only rejects the promise and doesn't call onUnauthorized. The same goes for
   * me, verifyEmail and invitePreview.
   */
  logout = () => this.post("/api/auth/logout", {}, { quiet: true });
  /**
   * quiet comes after the spread, so the options can't switch it off.
   */
  me = (options: { signal?: AbortSignal } = {}) =>
    this.ask<Account>(this.get("/api/auth/me", { ...options, quiet: true }));
  forgotPassword = (email: string) =>
    this.ask<{ emailEnabled: boolean }>(this.post("/api/auth/forgot", { email }));
  resetPassword = (token: string, password: string) =>
    this.ask<PasswordChanged>(this.post("/api/auth/reset", { token, password }));
  googleFinish = (code: string, verifier: string) =>
    this.ask<SignIn & { created: boolean }>(this.post("/api/auth/google/finish", { code, verifier }));
  disconnectGoogle = () => this.del("/api/auth/google");
  allowGoogle = () => this.post("/api/auth/google/allow");
  setAvatar = (avatar: string | null) => this.put("/api/auth/avatar", { avatar });
  updateProfile = (name: string) => this.patch("/api/auth/me", { name });
  /** That of mails. */
  setLanguage = (lang: Language, options?: RequestOptions) =>
    this.request("PATCH", "/api/auth/me", { lang }, options);
  changePassword = (currentPassword: string, newPassword: string) =>
    this.ask<PasswordChanged>(this.post("/api/auth/password", { currentPassword, newPassword }));
  changeEmail = (email: string, password: string) => this.post("/api/auth/email", { email, password });
  verifyEmail = (token: string) => this.post("/api/auth/verify", { token }, { quiet: true });
  resendVerification = () => this.post("/api/auth/verify/resend");

  createTeam = (name: string, kind: TeamRecord["kind"] = "team") =>
    this.ask<TeamAnswer>(this.post("/api/teams", { name, kind }));
  team = (teamId: Id) => this.ask<TeamAnswer>(this.get(apiPath`/api/teams/${teamId}`));
  renameTeam = (teamId: Id, name: string) =>
    this.ask<TeamAnswer>(this.patch(apiPath`/api/teams/${teamId}`, { name }));
  /**
   * Shares its address with renameTeam; each sends only the field it changes.
   */
  setRequiredAddons = (teamId: Id, addonIds: string[]) =>
    this.ask<TeamAnswer>(this.patch(apiPath`/api/teams/${teamId}`, { requiredAddons: addonIds }));
  deleteTeam = (teamId: Id, confirmName: string) => this.del(apiPath`/api/teams/${teamId}`, { confirmName });
  encryptTeam = (teamId: Id) => this.ask<TeamAnswer>(this.post(apiPath`/api/teams/${teamId}/encrypt`));
  setRole = (teamId: Id, userId: Id, role: Role) =>
    this.ask<TeamAnswer>(this.patch(apiPath`/api/teams/${teamId}/members/${userId}`, { role }));
  removeMember = (teamId: Id, userId: Id) => this.del(apiPath`/api/teams/${teamId}/members/${userId}`);
  transferTeam = (teamId: Id, userId: Id) =>
    this.ask<TeamAnswer>(this.post(apiPath`/api/teams/${teamId}/transfer`, { userId }));
  invite = (teamId: Id, email: string, role: Role) =>
    this.ask<TeamAnswer & { link: string; emailed: boolean }>(
      this.post(apiPath`/api/teams/${teamId}/invites`, { email, role }),
    );
  revokeInvite = (teamId: Id, inviteId: Invite["id"]) =>
    this.ask<TeamAnswer>(this.del(apiPath`/api/teams/${teamId}/invites/${inviteId}`));
  invitePreview = (token: string) =>
    this.ask<{ invite: InvitePreview }>(this.get(apiPath`/api/invites/${token}`, { quiet: true }));
  acceptInvite = (token: string) => this.ask<TeamAnswer>(this.post(apiPath`/api/invites/${token}/accept`));

  /**
   * Goes past request, which would make JSON of the blob.
   */
  private upload(path: string, blob: Blob, type: string): Promise<unknown> {
    // A blob of unknown type has an empty string there; then no content type is set at all.
    return this.exchange("PUT", path, { body: blob, headers: type ? { "Content-Type": type } : {} });
  }
  uploadFile = (teamId: Id, blob: Blob) =>
    this.ask<UploadedFile>(this.upload(apiPath`/api/teams/${teamId}/files`, blob, blob.type));
  /**
   * Declared as plain bytes whatever the blob says of itself, and that is one of the types
   * downloadPath accepts.
   */
  uploadAttachment = (teamId: Id, blob: Blob) =>
    this.ask<UploadedFile>(
      this.upload(apiPath`/api/teams/${teamId}/attachments`, blob, "application/octet-stream"),
    );
  downloadFile = (teamId: Id, hash: string) => this.downloadPath(apiPath`/api/teams/${teamId}/files/${hash}`);

  /**
   * Yields the bytes of a stored file, or throws an ApiError. Only a failed answer is read as
   * text, to find the server's sentence in it.
   */
  async downloadPath(path: string): Promise<Blob> {
    const response = await this.send("GET", path);
    // Neither token nor loudness is passed on, so a file that is refused with 401 doesn't end the
    // sign-in.
    if (!response.ok) throw this.failure(response, parse(await this.readText(response)), null, true);
    // A 200 with another type, or with none, isn't a stored file: the sign-in page of a network
    // would otherwise be handed on as one.
    if (!fileType.test(response.headers.get("Content-Type") ?? "")) throw unreachable();
    // The headers were fine, but the connection can still break while the bytes come in.
    return response.blob().catch(() => {
      throw unreachable();
    });
  }

  /** Turns speech into text; the language may be left to the service. */
  transcribe(teamId: Id, audio: Blob, language = ""): Promise<{ text: string }> {
    // Without a language the parameter is left out, not sent empty.
    const query = language ? `?language=${encodeURIComponent(language)}` : "";
    return this.ask(this.sendAudio(`${apiPath`/api/teams/${teamId}/voice/transcribe`}${query}`, audio));
  }

  /** The turns of a recorded meeting, with their speakers. */
  transcribeMeeting(
    teamId: Id,
    audio: Blob,
    seconds: number,
    language = "",
  ): Promise<{ turns: { speaker: string; text: string }[] }> {
    // An empty language spreads to nothing: 90 seconds give “seconds=90”, and with “de” it is
    // “seconds=90&language=de”.
    const query = new URLSearchParams({ seconds: String(seconds), ...(language && { language }) });
    return this.ask(this.sendAudio(`${apiPath`/api/teams/${teamId}/voice/meeting`}?${query}`, audio));
  }

  /**
   * Shared by both kinds of transcription. The path arrives with its query, and the audio is the
   * raw body, not a form.
   */
  private sendAudio(path: string, audio: Blob): Promise<unknown> {
    return this.exchange("POST", path, {
      body: audio,
      headers: { "Content-Type": audio.type || "audio/webm" },
    });
  }
}
