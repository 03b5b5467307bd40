import createMarkdown, { type MarkdownIt, type Token } from "markdown-it";
import container from "markdown-it-container";

/** What an article needs to know of the guide around it. Whatever answers null does not exist. */
export interface ArticlePlace {
  /** A button or menu as the reader sees it. */
  nameOf(english: string): string | null;
  /** The address of another article, or of a section in it; empty while it is not written yet. */
  addressOf(slug: string, section: string | undefined): string | null;
  pictureOf(name: string): { address: string; width: number; height: number } | null;
}

export interface RenderedArticle {
  html: string;
  /** The first paragraph without marks. */
  lede: string;
  /** The headings whose sections have numbered steps; empty for the part before the first. */
  walkedSections: string[];
  /** Pictures that have still to be taken; their places stay empty until then. */
  missingPictures: string[];
  faults: string[];
}

/** A picture with less room than this is not stretched to the width of the text. */
const narrow = 480;

/** Names of buttons, numbers that stand on a picture, and keys. */
const marks = [
  ["name", /\[\[([^\]]+)\]\]/y],
  ["number", /\[(\d)\](?![[(])/y],
  ["key", /\{([^{}\n]+)\}/y],
] as const;

function plainText(tokens: readonly Token[]): string {
  return tokens
    .map(({ type, content, children }) =>
      type === "softbreak" ? " " : children ? plainText(children) : content,
    )
    .join("");
}

/** Reads the Markdown of the guide; what each mark means is told in ARCHITECTURE.md. */
function markdownFor(
  place: ArticlePlace,
  { faults, missingPictures }: Pick<RenderedArticle, "faults" | "missingPictures">,
): MarkdownIt {
  const markdown = createMarkdown();
  const { escapeHtml } = markdown.utils;
  const { rules } = markdown.renderer;

  markdown.inline.ruler.before("link", "marks", (state, silent) => {
    for (const [type, expression] of marks) {
      expression.lastIndex = state.pos;
      const [whole, content = ""] = expression.exec(state.src) ?? [];
      if (whole === undefined) continue;
      state.pos += whole.length;
      if (silent) return true;
      const name = type === "name" ? place.nameOf(content) : content;
      if (name === null) faults.push(`the interface says “${content}” nowhere`);
      state.push(type, "", 0).content = name ?? content;
      return true;
    }
    return false;
  });
  const enclosed = (start: string, end: string) => (tokens: Token[], index: number) =>
    start + escapeHtml(tokens[index]?.content ?? "") + end;
  rules.name = enclosed("<b>", "</b>");
  rules.number = enclosed('<span class="n">', "</span>");
  rules.key = enclosed("<kbd>", "</kbd>");

  markdown.core.ruler.before("inline", "section-ids", ({ tokens }) => {
    for (const [index, token] of tokens.entries()) {
      const text = tokens[index + 1];
      const [mark, id] = (token.type === "heading_open" && text?.content.match(/ *\{#([a-z-]+)\}$/)) || [];
      if (!text || !mark || !id) continue;
      token.attrSet("id", id);
      text.content = text.content.slice(0, -mark.length);
    }
  });

  markdown.core.ruler.push("links", ({ tokens }) => {
    for (const token of tokens.flatMap(({ children }) => children ?? [])) {
      const address = token.type === "link_open" ? String(token.attrGet("href")) : "";
      const [, slug, section] = /^([a-z-]+)(?:#([a-z-]+))?$/.exec(address) ?? [];
      if (!slug) continue;
      const found = place.addressOf(slug, section);
      if (found === null) faults.push(`there is no article or section “${address}”`);
      if (found) token.attrSet("href", found);
      // Until there is something to lead to, its words stand without a link.
      else token.attrs = null;
    }
  });

  markdown.core.ruler.push("figures", ({ tokens }) => {
    for (const [index, { children }] of tokens.entries()) {
      if (!children?.some(({ type }) => type === "image")) continue;
      const [start, end] = [tokens[index - 1], tokens[index + 1]];
      if (children.length > 1 || start?.type !== "paragraph_open" || !end) {
        faults.push("a picture stands among words: it needs a paragraph of its own");
        continue;
      }
      start.tag = end.tag = "figure";
      start.hidden = end.hidden = false;
      const picture = place.pictureOf(String(children[0]?.attrGet("src")));
      if (picture && picture.width < narrow) start.attrSet("class", "small");
    }
  });
  rules.image = (tokens, index) => {
    const token = tokens[index];
    const name = String(token?.attrGet("src"));
    const picture = place.pictureOf(name);
    if (!token || !picture) {
      missingPictures.push(name);
      return "";
    }
    const { address, width, height } = picture;
    const alt = escapeHtml(plainText(token.children ?? []));
    const caption = String(token.attrGet("title") ?? "");
    return `<a href="${address}"><img src="${address}" alt="${alt}" width="${width}" height="${height}" loading="lazy"></a>${
      caption ? `<figcaption>${markdown.renderInline(caption)}</figcaption>` : ""
    }`;
  };

  rules.table_open = () => '<div class="table"><table>';
  rules.table_close = () => "</table></div>";
  markdown.use(container, "tip", {
    render: (tokens, index) =>
      tokens[index]?.nesting === 1 ? `<div class="${escapeHtml(tokens[index].info.trim())}">` : "</div>",
  });
  return markdown;
}

function walkedSections(tokens: readonly Token[]): string[] {
  const found = new Set<string>();
  let heading = "";
  for (const [index, { type, tag }] of tokens.entries()) {
    if (type === "heading_open" && tag === "h2") heading = plainText(tokens.slice(index + 1, index + 2));
    if (type === "ordered_list_open") found.add(heading);
  }
  return [...found];
}

/** An article as it stands below its title. */
export function renderArticle(text: string, place: ArticlePlace): RenderedArticle {
  const found = { faults: [] as string[], missingPictures: [] as string[] };
  const markdown = markdownFor(place, found);
  const tokens = markdown.parse(text, {});
  const [start, lede] = tokens;
  if (start?.type === "paragraph_open") start.attrSet("class", "lede");
  else found.faults.push("it must begin with a paragraph that says what one gets");
  const html = markdown.renderer.render(tokens, markdown.options, {});
  return { html, lede: plainText(lede ? [lede] : []), walkedSections: walkedSections(tokens), ...found };
}
