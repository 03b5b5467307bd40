import type {
  Block,
  InlineText,
  ListItemBlock,
  ParagraphBlock,
  TodoBlock,
  ToggleBlock,
} from "../../../../model/records.ts";
import type { ImportContext } from "../importContext.ts";
import { decodeUriSafe, resolveLink } from "../notionPaths.ts";
import { cleanNotionMarkup, importMentionChip } from "../text/inlineMarkup.ts";
import { plainNotionText } from "../text/plainText.ts";

type WrittenBlock = ParagraphBlock | ListItemBlock | TodoBlock | ToggleBlock;

/** The page that is being read, and what its texts and links mean there. */
export class PageReader {
  readonly context: ImportContext;
  readonly #path: string;

  constructor(path: string, context: ImportContext) {
    this.#path = path;
    this.context = context;
  }

  resolve(target: string): string | null {
    return resolveLink(this.#path, target);
  }

  /** Lists what a link leads to when the download did not hold it. */
  noteIfMissing(path: string | null, target: string): void {
    if (path !== null && !this.context.wasInDownload(path)) this.context.noteMissing(decodeUriSafe(target));
  }

  inlineText(text: string): InlineText {
    return cleanNotionMarkup(text, (label, target) => this.#linkChip(label, target));
  }

  /** A block with that text; none when neither the text nor anything nested in it is there. */
  textBlocks<Kind extends WrittenBlock>(text: string, block: Omit<Kind, "id" | "content">): Block[] {
    const content = this.inlineText(text);
    if (content === "" && !block.children?.length) return [];
    return [{ id: this.context.newImportId("block"), content, ...block } as Kind];
  }

  #linkChip(label: string, target: string): string | null {
    const path = this.resolve(target);
    const pageId = this.context.pageIdForLink(path, target);
    if (pageId) return importMentionChip(pageId, plainNotionText(label) || this.context.pageTitleOf(pageId));
    const rowId = this.context.rowIdForLink(path, target);
    if (rowId) return importMentionChip(rowId, plainNotionText(label), "row");
    if (path?.endsWith(".md")) this.noteIfMissing(path, target);
    return null;
  }
}

/** Some lines of a page while they are turned into blocks. */
export interface PageLines {
  lines: readonly string[];
  /** Where callouts and toggles end, by the line at which they begin. */
  boxEnds: ReadonlyMap<number, number>;
  /** Whether lists and boxes may still nest: deeper than people write, their lines stay where they are. */
  mayNest: boolean;
  /** The blocks of lines within a list item or box. */
  inner(lines: readonly string[]): Block[];
}

/** What a rule made of the lines from its own up to `next`. */
export interface ReadBlocks {
  blocks: Block[];
  next: number;
}

/** Reads the blocks that begin at a line, of which it is given the trimmed text; null when it is not its kind. */
export type BlockRule = (text: string, at: number, within: PageLines, page: PageReader) => ReadBlocks | null;
