import type { ReactNode } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import type { TextBlock } from "../../model/records.ts";

/** What a paste may bring beyond its text and HTML. */
export interface PasteDetails {
  /** What the clipboard holds under `blocksClipboardType`. */
  records?: string;
  /** For a paste that took its time: how far behind it the caret stands by now; null when it went elsewhere. */
  caret?: number | null;
}

/** What the surface of a text block is given. */
export interface TextBlockProps {
  block: TextBlock;
  /** Position of a numbered block in its run. */
  number?: number;
  /** The nested editor of its children. */
  nestedBlocks?: ReactNode;
  /** The block is the only one of its editor. */
  showParagraphPlaceholder?: boolean;
  slashOpen?: boolean;
  onChange(block: TextBlock): void;
  /** Markdown shortcuts, slash queries; true when the input was used up. */
  onInputContent(text: string): boolean;
  onEnter(before: string, after: string): void;
  onPaste(before: string, after: string, text: string, html: string, more?: PasteDetails): boolean;
  onBackspaceAtStart(): void;
  onDeleteAtEnd(): void;
  onArrowOut(direction: -1 | 1): boolean;
  onSlashMove(step: -1 | 1): void;
  onSlashCommit(): void;
  onSlashClose(): void;
  pages?: PageMap;
  onOpenPage?(pageId: string): void;
  onCreateSubpage?(title: string, rest: string): void;
}
