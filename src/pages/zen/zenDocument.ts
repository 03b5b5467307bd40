import { marks } from "../../seams/blockMarks.ts";

/** What is written in: a row in place of the page, else the page. */
export function zenDocumentRoot(): HTMLElement | null {
  return (
    document.querySelector<HTMLElement>(".row-peek.maximized:not([inert]) .row-peek-body") ??
    document.querySelector<HTMLElement>(".page-document")
  );
}

const ownShells = `:scope > .${marks.editor} > .block-run > .${marks.shell}`;

/** The blocks of the document itself, without those nested in them. */
export const documentBlockShells = (root = zenDocumentRoot()): HTMLElement[] => [
  ...(root?.querySelectorAll<HTMLElement>(ownShells) ?? []),
];

/** The block of the document itself in which an element stands. It looks upwards alone, at every letter. */
export function documentShellOf(element: Element | null | undefined): HTMLElement | null {
  const shell = element?.closest<HTMLElement>(
    `.page-document > .${marks.editor} > .block-run > .${marks.shell}`,
  );
  return shell ?? null;
}

export function shellBlockType(shell: Element): string {
  const name = [...shell.classList].find((one) => one.startsWith("block-") && one !== marks.shell);
  return name?.slice("block-".length) ?? "";
}
