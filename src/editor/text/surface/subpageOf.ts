import type { TextSurface } from "./TextSurface.ts";

const subpageCommand = /^\/page\s+(\S[^\n]*)$/i;

/** What Enter does after "/page Title": it makes that page. */
export function subpageOf({ props, text }: TextSurface): (() => void) | undefined {
  const { onCreateSubpage, onSlashClose } = props;
  const title = onCreateSubpage && subpageCommand.exec(text)?.[1]?.trim();
  if (!title) return undefined;
  return () => {
    onSlashClose();
    onCreateSubpage(title, "");
  };
}
