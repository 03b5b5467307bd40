const mebibyte = 1024 * 1024;

/** A document's JSON text, in UTF-16 code units; a longer one is never sent nor taken. */
export const maxDocumentLength = 12 * mebibyte;
/** What one push adds up to, in UTF-16 code units; a single longer change goes alone. */
export const pushBudget = 8 * mebibyte;
/** Changes in one push of a device. */
export const pushChanges = 2000;
/** Changes in the longest push that the server takes: older code never split them by number. */
export const maxPushChanges = 20_000;

/** Says where the next part of a long pull begins, while this one is still on its way. */
export const nextPlaceHeader = "Next-Since";

/** The largest bodies that the server reads, in bytes. */
export const bodyLimits = {
  sync: 48 * mebibyte,
  picture: 64 * mebibyte,
  attachment: 512 * mebibyte + 64 * 1024,
  template: 64 * mebibyte,
  cleanup: 8 * mebibyte,
  support: 16 * mebibyte,
  completion: 16 * mebibyte,
  recording: 256 * mebibyte,
  agentChat: 4 * mebibyte,
  calendar: 8 * mebibyte,
  share: 64 * mebibyte,
  sharedPage: 40 * mebibyte,
  site: 128 * mebibyte,
  other: mebibyte,
} as const;

/** Ids of pages come from devices. They are keys of plain objects there, where one name has a meaning. */
export const pageIdPattern = /^(?!__proto__$)[A-Za-z0-9_-]{1,100}$/;
export const hashPattern = /^[0-9a-f]{64}$/;

/** Additional data of sealed texts and files: every client must bind them to the same place. */
export function documentSealLabel(teamId: string, kind: "page" | "meta", id: string): string {
  return `ruvel/doc/${teamId}/${kind}/${kind === "meta" ? "meta" : id}`;
}
/**
 * In the text of a sealed page what changed since follows after dots, each patch sealed by itself and bound to
 * the end of the text before it: none can be left out or put elsewhere.
 */
export function patchSealLabel(teamId: string, pageId: string, sealedBefore: string): string {
  return `${documentSealLabel(teamId, "page", pageId)}/${endOfSeal(sealedBefore)}`;
}
/** The letters that hold the seal's own check: no two seals end alike. */
export const endOfSeal = (sealed: string) => sealed.slice(-24);
export function fileSealLabel(teamId: string): string {
  return `ruvel/file/${teamId}`;
}
