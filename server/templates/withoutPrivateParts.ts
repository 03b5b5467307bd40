import { type JsonContainer, scanJson } from "../frame/json/scanJson.ts";

interface Member {
  start: number;
  end: number;
  name: string;
  value: string;
}

/** More than any name or value that matters here is long. */
const longestRead = 20;

/**
 * What strangers get of a page's JSON text, in pieces: rows of databases lose their comments, and those behind
 * the notes password also what is written in them; properties lose the former names of their options. Guests of a page
 * read these, and the comments of open rows.
 */
export function* piecesForStrangers(page: Buffer, { isGuest = false } = {}): Generator<undefined, Buffer[]> {
  const read = (start: number, end: number) =>
    end - start > longestRead ? "" : page.toString("latin1", start, end);
  const isNamed = ({ keyStart, keyEnd }: JsonContainer, ...names: string[]) =>
    names.includes(read(keyStart, keyEnd));
  /** An object in a list of rows or properties. The rows of simple tables are lists themselves. */
  const isRecord = ({ isList, around: list }: JsonContainer) =>
    !isList &&
    list?.isList &&
    list.around?.isList === false &&
    isNamed(list.around, '"rows"', '"templates"', '"columns"');

  const cuts: [start: number, end: number][] = [];
  yield* scanJson(page, (start, end, around, own) => {
    if (around && isRecord(around)) {
      const { keyStart, keyEnd } = around;
      around.content ??= [];
      const member = { start: keyStart, end, name: read(keyStart, keyEnd), value: read(start, end) };
      (around.content as Member[]).push(member);
    }
    if (own && isRecord(own)) cuts.push(...privateParts(own.content as Member[], isGuest));
  });

  const pieces: Buffer[] = [];
  let at = 0;
  for (const [start, end] of cuts.sort(([one], [other]) => one - other)) {
    // A row can lie within what was cut out already.
    if (start < at) continue;
    pieces.push(page.subarray(at, start));
    at = end;
    yield;
  }
  return [...pieces, page.subarray(at)];
}

/** Where members of a record must be cut out, each with one of the commas beside it. */
function privateParts(members: Member[], isGuest: boolean): [start: number, end: number][] {
  const isLocked = members.some(
    ({ name, value }) => name === '"passwordLocked"' && !["false", "null"].includes(value),
  );
  const isPrivate = ({ name }: Member) =>
    (['"comments"', '"renamedOptions"'].includes(name) && (isLocked || !isGuest)) ||
    (name === '"blocks"' && isLocked);
  const lastShown = members.findLastIndex((member) => !isPrivate(member));
  const cuts = members.flatMap((member, index): [number, number][] =>
    isPrivate(member) && index < lastShown ? [[member.start, members[index + 1]?.start ?? member.end]] : [],
  );
  const end = members.at(-1)?.end ?? 0;
  const shownEnd = members[lastShown]?.end ?? members[0]?.start ?? end;
  return shownEnd < end ? [...cuts, [shownEnd, end]] : cuts;
}
