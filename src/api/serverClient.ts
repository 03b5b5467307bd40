/** Bytes sent to the file store; the hash is that of the bytes exactly as they were sent. */
export interface UploadedFile {
  file: { hash: string };
}

export interface RequestOptions {
  signal?: AbortSignal;
  /** A rejected sign-in is the caller's matter: it does not sign the person out. */
  quiet?: boolean;
  /** Goes on when the page ends meanwhile; for small bodies. */
  keepalive?: boolean;
  /** Told as soon as the answer begins. */
  onHeaders?(headers: Headers): void;
}

/**
 * What files and workspaces need of the server's client. Every operation rejects with an error whose
 * message is a sentence for people.
 */
export interface ServerClient {
  get(path: string, options?: RequestOptions): Promise<unknown>;
  /** Bodies are sent as JSON; one whose text stands already is a `JsonText`. */
  post(path: string, body?: unknown, options?: RequestOptions): Promise<unknown>;
  request(method: string, path: string, body?: unknown, options?: RequestOptions): Promise<unknown>;
  /** Stores a picture under its own media type. */
  uploadFile(teamId: string, blob: Blob): Promise<UploadedFile>;
  /** Stores any file as plain bytes. */
  uploadAttachment(teamId: string, blob: Blob): Promise<UploadedFile>;
  downloadFile(teamId: string, hash: string): Promise<Blob>;
  /** The bytes behind a path of the server. */
  downloadPath(path: string): Promise<Blob>;
}
