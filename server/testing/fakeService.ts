/** A request that arrived at a stand-in. */
export interface ArrivedRequest {
  method: string;
  /** With its query. */
  path: string;
  headers: Record<string, string>;
  body: string;
}

/**
 * A stand-in for one of the services that the server calls. Services share one program; each answers the
 * addresses under its own first path part and leaves the rest (undefined) to the others.
 */
export interface FakeService {
  answer(request: ArrivedRequest, url: URL): Response | Promise<Response> | undefined;
}
