import { type ApiErrorCode, type ApiFailure, apiErrors } from "../../src/api/contract/errors.ts";

/** Ends a request with one of the failures that the contract lists. */
export class ApiError extends Error {
  readonly code: ApiErrorCode;
  /** Seconds to wait. */
  readonly retryAfter: number | undefined;

  constructor(code: ApiErrorCode, retryAfter?: number) {
    super(code);
    this.name = "ApiError";
    this.code = code;
    this.retryAfter = retryAfter;
  }
}

/** The code that Node.js and SQLite give an error, such as "ENOENT"; empty for one without. */
export const systemCodeOf = (error: unknown): string =>
  String((error as { code?: unknown } | null | undefined)?.code ?? "");

/** The code that people are told for whatever a request threw. */
export function errorCodeOf(error: unknown): ApiErrorCode {
  if (error instanceof ApiError) return error.code;
  const code = systemCodeOf(error);
  if (code === "SQLITE_FULL" || code === "ENOSPC") return "disk_full";
  return code.startsWith("SQLITE_BUSY") ? "busy" : "server_error";
}

export function failureBody(code: ApiErrorCode): ApiFailure {
  const sentence = apiErrors[code][1];
  return { error: sentence, code, message: sentence };
}

export function failureAnswer(code: ApiErrorCode, retryAfter?: number): Response {
  const [status] = apiErrors[code];
  if (retryAfter === undefined) return Response.json(failureBody(code), { status });
  const headers = { "Retry-After": String(retryAfter) };
  return Response.json({ ...failureBody(code), retryAfter }, { status, headers });
}
