import type { BlockList } from "../../blockList.ts";

/** Text that is to become a link, as it stood when the address was asked for. */
export interface LinkRequest {
  list: BlockList;
  blockId: string;
  text: string;
  start: number;
  end: number;
}

let open: LinkRequest | null = null;
const listeners = new Set<() => void>();

/** Asks for the address of a link; the list that the text belongs to shows the dialog. */
export function openLinkDialog(request: LinkRequest | null): void {
  open = request;
  for (const listener of [...listeners]) listener();
}

export function subscribeLinkDialog(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const linkRequestOf = (list: BlockList): LinkRequest | null => (open?.list === list ? open : null);
