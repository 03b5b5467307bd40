import { DiskFile, type GivenFile } from "../operations/hostOperations.ts";
import type { FilePlace } from "../page/wire.ts";
import type { Pipe } from "./pipe.ts";

/* Files that travel beside a call or its answer, without becoming part of the text. */

const partSize = 4_000_000;

interface RemoteObject {
  result: { objectId?: string };
}

/** One page, as what is evaluated in it. */
export interface PageContext {
  sessionId: string;
  contextId: number;
}

const isPlace = (value: unknown): value is FilePlace =>
  typeof value === "object" && value !== null && "file" in value && typeof value.file === "number";

async function evaluateObject(pipe: Pipe, { sessionId, contextId }: PageContext, expression: string) {
  const { result } = await pipe.send<RemoteObject>("Runtime.evaluate", { expression, contextId }, sessionId);
  if (!result.objectId) throw new Error("The page no longer has the file");
  return result.objectId;
}

/** A file that somebody chose lies on the disk already; of all others the bytes are read. */
async function readFileOf(pipe: Pipe, page: PageContext, call: number, file: number): Promise<GivenFile> {
  const objectId = await evaluateObject(pipe, page, `ruvelEnd.takeFile(${call}, ${file})`);
  const { sessionId } = page;
  const { path } = await pipe
    .send<{ path: string }>("DOM.getFileInfo", { objectId }, sessionId)
    .catch(() => ({ path: "" }));
  if (path) return new DiskFile(path);
  const { uuid } = await pipe.send<{ uuid: string }>("IO.resolveBlob", { objectId }, sessionId);
  const handle = `blob:${uuid}`;
  const parts: Buffer[] = [];
  for (let isOver = false; !isOver; ) {
    const part = await pipe.send<{ data: string; base64Encoded?: boolean; eof: boolean }>(
      "IO.read",
      { handle, size: partSize },
      sessionId,
    );
    parts.push(Buffer.from(part.data, part.base64Encoded ? "base64" : "utf8"));
    isOver = part.eof;
  }
  void pipe.send("IO.close", { handle }, sessionId).catch(() => {});
  return Buffer.concat(parts);
}

/** The arguments of a call, with its files in their places. */
export async function takeFiles(
  pipe: Pipe,
  page: PageContext,
  call: number,
  args: readonly unknown[],
): Promise<unknown[]> {
  const taken: unknown[] = [];
  for (const value of args)
    taken.push(isPlace(value) ? await readFileOf(pipe, page, call, value.file) : value);
  return taken;
}

/** Hands the page the files of an answer; what is left of the answer is JSON. */
export async function giveFiles(
  pipe: Pipe,
  page: PageContext,
  call: number,
  answer: unknown,
): Promise<string> {
  const files: string[] = [];
  const json = JSON.stringify(answer ?? null, (_name, value) =>
    value instanceof DiskFile ? ({ file: files.push(value.path) - 1 } satisfies FilePlace) : value,
  );
  if (files.length === 0) return json;
  const objectId = await evaluateObject(pipe, page, `ruvelEnd.fieldFor(${call})`);
  await pipe.send("DOM.setFileInputFiles", { files, objectId }, page.sessionId);
  return json;
}
