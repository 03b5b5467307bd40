/** A request that failed; its message is a sentence for people. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  constructor(
    /** The HTTP status, or 0 when the server could not be reached. */
    readonly status: number,
    message: string,
    readonly code: string,
    readonly data: Readonly<Record<string, unknown>> = {},
  ) {
    super(message);
  }

  get isNetwork(): boolean {
    return this.status === 0;
  }
}

export function unreachable(): ApiError {
  return new ApiError(0, "Could not reach the server. Check your connection.", "network");
}

/** For how long somebody who did too much has to wait, where that is no matter of a moment. */
function waitText({ code, data }: ApiError): string | null {
  const minutes = code === "slow_down" ? Math.ceil(Number(data.retryAfter) / 60) : 0;
  if (!(minutes > 1)) return null;
  const hours = Math.ceil(minutes / 60);
  return hours > 1
    ? `Too many tries. Try again in ${hours} hours.`
    : `Too many tries. Try again in ${minutes} minutes.`;
}

/** What a form shows of a failure. */
export function errorText(error: unknown, otherwise = "Something went wrong. Try again."): string {
  return error instanceof ApiError ? (waitText(error) ?? error.message) : otherwise;
}

/** The server cannot be reached now, by itself or behind its proxy; the same request may work later. */
export function isOfflineError(error: unknown): boolean {
  return error instanceof ApiError && [0, 502, 503, 504].includes(error.status);
}
