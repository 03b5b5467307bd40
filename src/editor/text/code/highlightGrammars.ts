/*
 * How each language is coloured: patterns in the order in which they are tried, and words. The sources
 * are texts, since older web views refuse a whole file that holds a look-behind pattern; here only the
 * language that needs it stays without colours.
 */

export type TokenKind =
  "comment" | "string" | "number" | "keyword" | "function" | "meta" | "variable" | "attr" | "tag";

/**
 * The tokenizer joins all rules into one pattern with one capturing group each and tells the kind
 * by the group's position. A source may therefore group only with (?:…), and where two rules match
 * at the same place the earlier one wins.
 */
export interface Grammar {
  /** A match of "word" is a keyword, a function or plain text. */
  rules: readonly (readonly [kind: TokenKind | "word", pattern: string])[];
  /**
   * With ignoresCase a word is lowered before the lookup, so these must then be in lower case.
   */
  keywords: ReadonlySet<string>;
  /** Keywords count in any case. */
  ignoresCase?: boolean;
}

const words = (text: string): ReadonlySet<string> => new Set(text.split(" "));

/**
 * The closing quote is optional and a line break ends the string, so an unclosed quote colours no
 * more than the rest of its line.
 */
const quoted = String.raw`"(?:[^"\\\n]|\\.)*"?|'(?:[^'\\\n]|\\.)*'?`;
const number = String.raw`\b(?:0x[\da-fA-F]+|\d[\d_]*(?:\.\d+)?(?:[eE][+-]?\d+)?)\b`;
/**
 * While the closing sign is not yet typed, the comment reaches to the end of the text.
 */
const blockComment = String.raw`/\*[\s\S]*?(?:\*/|$(?![\s\S]))`;
const word = String.raw`[A-Za-z_$][\w$]*`;

/**
 * The joined pieces need the space at their ends, or the last word of one would fuse with the
 * first of the next.
 */
const javascriptWords =
  "async await break case catch class const continue default delete do else export extends false finally " +
  "for from function if import in instanceof let new null of return static super switch this throw true try " +
  "typeof undefined var void while yield";
const typescriptWords =
  "type interface enum implements private public protected readonly as declare namespace keyof satisfies any " +
  "unknown never string number boolean";

/**
 * Comments come before strings, so a quote inside a comment opens nothing. The template string may
 * span lines, and what stands in its ${…} has the colour of the string.
 */
const javascript: Grammar = {
  rules: [
    ["comment", String.raw`//[^\n]*|${blockComment}`],
    ["string", `${quoted}|${"`"}(?:[^${"`"}\\\\]|\\\\[\\s\\S])*${"`"}?`],
    ["number", number],
    ["word", word],
  ],
  keywords: words(javascriptWords),
};

const typescript: Grammar = { ...javascript, keywords: words(`${javascriptWords} ${typescriptWords}`) };

/**
 * Triple quotes are tried before plain ones; otherwise """ would be read as an empty string and
 * the beginning of another.
 */
const python: Grammar = {
  rules: [
    ["comment", String.raw`#[^\n]*`],
    ["string", String.raw`"""[\s\S]*?(?:"""|$(?![\s\S]))|'''[\s\S]*?(?:'''|$(?![\s\S]))|${quoted}`],
    ["meta", String.raw`@[\w.]+`],
    ["number", number],
    ["word", word],
  ],
  keywords: words(
    "and as assert async await break class continue def del elif else except False finally for from global if " +
      "import in is lambda None nonlocal not or pass raise return True try while with yield self",
  ),
};

const sql: Grammar = {
  rules: [
    ["comment", String.raw`--[^\n]*|${blockComment}`],
    ["string", quoted],
    ["number", number],
    ["word", word],
  ],
  keywords: words(
    "select from where and or not insert into values update set delete create table drop alter add column join " +
      "left right inner outer full cross on as group by order having limit offset null is in like between " +
      "distinct union all primary key foreign references default index view case when then else end asc desc " +
      "exists returning with count sum avg min max",
  ),
  ignoresCase: true,
};

/**
 * A # opens a comment only at the beginning or after a space, ;, | or &, so "a#b" stays one plain
 * text. Likewise a dash begins an option only where no other character touches it from the left.
 */
const shell: Grammar = {
  rules: [
    ["comment", String.raw`(?<![^\s;|&])#[^\n]*`],
    ["string", quoted],
    ["variable", String.raw`\$(?:\{[^}\n]*\}?|\w+|[@*#?!$])`],
    ["attr", String.raw`(?<!\S)--?[A-Za-z][\w-]*`],
    ["number", number],
    ["word", String.raw`[A-Za-z_][\w-]*`],
  ],
  keywords: words(
    "if then else elif fi for in do done while until case esac function return export local source sudo cd ls " +
      "echo printf cat grep sed awk find xargs ssh scp rsync curl wget git npm npx node pnpm yarn docker " +
      "systemctl journalctl chmod chown mkdir rm cp mv ln tar unzip kill",
  ),
};

/**
 * A key is a string with a colon behind it. Its rule must precede the one for strings, which would
 * match the same text.
 */
const json: Grammar = {
  rules: [
    ["attr", String.raw`"(?:[^"\\\n]|\\.)*"(?=\s*:)`],
    ["string", quoted],
    ["number", number],
    ["word", word],
  ],
  keywords: words("true false null"),
};

/**
 * A property name follows the beginning, {, ; or a line break, and no { may come between its colon
 * and the end of the line. So "top: 0" gives an attr, while the b of "b:hover {" is a selector and
 * stays plain. With no keywords, the word rule can only colour names before a bracket, as in
 * "rgb(".
 */
const css: Grammar = {
  rules: [
    ["comment", blockComment],
    ["string", quoted],
    ["meta", String.raw`@[\w-]+`],
    ["attr", String.raw`(?<=(?:^|[{;\n])\s*)-{0,2}[A-Za-z][\w-]*(?=\s*:[^{\n]*(?:\n|$))`],
    ["keyword", String.raw`!important\b`],
    ["number", String.raw`#[\da-fA-F]{3,8}\b|(?<![A-Za-z\d_-])(?:\d*\.)?\d+(?:%|[A-Za-z]+)?`],
    ["word", String.raw`[A-Za-z_-][\w-]*`],
  ],
  keywords: new Set(),
};

/**
 * Without a word rule the text between tags stays plain. An attribute is known by the = behind it,
 * so one without a value has no colour.
 */
const html: Grammar = {
  rules: [
    ["comment", String.raw`<!--[\s\S]*?(?:-->|$(?![\s\S]))`],
    ["tag", String.raw`</?[A-Za-z][\w:-]*|/?>`],
    ["attr", String.raw`[A-Za-z_:][\w:.-]*(?=\s*=)`],
    ["string", quoted],
  ],
  keywords: new Set(),
};

/** The grammar of each language, under every name that fenced code uses for it. */
export const highlightGrammars: Record<string, Grammar> = {
  javascript,
  js: javascript,
  jsx: javascript,
  typescript,
  ts: typescript,
  tsx: typescript,
  json,
  jsonc: json,
  css,
  scss: css,
  python,
  py: python,
  sql,
  html,
  xml: html,
  svg: html,
  shell,
  bash: shell,
  sh: shell,
  zsh: shell,
  console: shell,
};
