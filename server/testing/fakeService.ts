/** A request that arrived at a stand-in. */
export interface ArrivedRequest {
  method: string;
  /** With its query. */
  path: string;
  headers: Record<string, string>;
  body: string;
  /** Whether the asker hung up before the answer had ended. */
  hungUp?: true;
}

/**
 * A stand-in for one of the services that the server calls. Services share one program; each answers the
 * addresses under its own first path part and leaves the rest (undefined) to the others.
 */
export interface FakeService {
  /**
   * The body of an answer may be a stream: each piece goes out at once, and one that fails breaks the connection.
   * `hangUp` tells when nobody waits any more.
   */
  answer(
    request: ArrivedRequest,
    url: URL,
    hangUp: AbortSignal,
  ): Response | Promise<Response | undefined> | undefined;
}
