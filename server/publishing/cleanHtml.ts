import { inlineColors } from "../../src/model/colors.ts";
import { type InlinePicture, readPicture } from "./inlinePictures.ts";

/*
 * Pages for strangers come from members, who can send whatever they like, and stand beside the interface.
 * Nothing of what they sent is passed on as it came: known elements are written anew, and everything else is
 * text. Whatever a browser would make of the original does not matter then.
 */

interface Element {
  /** Classes that the style sheet knows. */
  classes?: readonly string[];
  /** What else is taken over, by name; the answer is the value to write, or null for none. */
  attributes?: Record<string, (value: string) => string | null>;
  /** Written into each one. */
  always?: string;
  isVoid?: boolean;
}

const pageAddress = /^\.\/[\w%-]*$/;
const pictureData = /^data:image\/[a-z0-9.+-]{1,50}[;,]/i;

function address(value: string, schemes: readonly string[]): string | null {
  if (!URL.canParse(value)) return null;
  const { protocol, href } = new URL(value);
  return schemes.includes(protocol) ? href : null;
}

const linkTarget = (value: string) =>
  pageAddress.test(value) ? value : address(value, ["http:", "https:", "mailto:", "tel:"]);
const pictureSource = (value: string) =>
  pictureData.test(value) ? value : address(value, ["http:", "https:"]);
const asItIs = (value: string) => value;
const onlyIf = (pattern: RegExp) => (value: string) => (pattern.test(value) ? value : null);

/** People write in several directions. */
const block: Element = { always: ' dir="auto"' };
const elements: Record<string, Element> = {
  p: block,
  h1: block,
  h2: block,
  h3: block,
  li: block,
  summary: block,
  td: block,
  th: block,
  figcaption: block,
  br: { isVoid: true },
  hr: { isVoid: true },
  ul: {},
  ol: {},
  blockquote: { classes: ["callout", ...inlineColors] },
  details: {},
  pre: {},
  code: {},
  table: {},
  thead: {},
  tbody: {},
  tr: {},
  div: {
    classes: ["table-wrap", "columns"],
    attributes: { style: onlyIf(/^--columns:minmax\(0,[\d.]+fr\)(?: minmax\(0,[\d.]+fr\))*$/) },
  },
  figure: {
    attributes: { style: onlyIf(/^width:[\d.]+%;margin-inline:(?:0 auto|auto 0|auto)$/) },
  },
  img: {
    classes: ["drawing"],
    isVoid: true,
    always: ' loading="lazy"',
    attributes: { src: pictureSource, alt: asItIs },
  },
  input: { isVoid: true, always: ' type="checkbox" disabled', attributes: { checked: () => "" } },
  a: { classes: ["link-card", "page-card", "site-button"], attributes: { href: linkTarget } },
  span: { classes: ["card-icon", "card-text", "card-sub", "card-arrow", "callout-icon"] },
  strong: {},
  em: {},
  u: {},
  s: {},
  mark: {},
};
const known = new Map(Object.entries(elements));

const entities: Record<string, string> = { "&amp;": "&", "&lt;": "<", "&gt;": ">", "&quot;": '"' };
const signs: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

const decode = (value: string) => value.replace(/&(?:amp|lt|gt|quot);/g, (entity) => entities[entity] ?? "");
const encode = (value: string) => value.replace(/[&<>"]/g, (sign) => signs[sign] ?? "");

interface Tag {
  name: string;
  isEnd: boolean;
  attributes: Map<string, string>;
  end: number;
}

const tagStart = /<(\/?)([a-z][a-z0-9]{0,20})/y;
const attributeStart = /\s{1,20}([a-z][a-z-]{0,40})(="|(?=[\s/>]))/y;
const tagEnd = /\s{0,20}\/?>/y;
const mostAttributes = 10;

/**
 * Reads a tag in the one form that the interface writes; null for anything else. Values come as they were
 * written. All of it is bounded, since nobody else has a turn meanwhile.
 */
function readTag(html: string, start: number): Tag | null {
  const at = (pattern: RegExp, place: number) => {
    pattern.lastIndex = place;
    return pattern.exec(html);
  };
  const head = at(tagStart, start);
  if (!head) return null;
  const attributes = new Map<string, string>();
  let end = start + head[0].length;
  for (let count = 0; count < mostAttributes; count++) {
    const next = at(attributeStart, end);
    if (!next) break;
    end += next[0].length;
    let value = "";
    if (next[2]) {
      const close = html.indexOf('"', end);
      if (close < 0) return null;
      value = html.slice(end, close);
      end = close + 1;
    }
    attributes.set(next[1] ?? "", value);
  }
  const foot = at(tagEnd, end);
  return foot && { name: head[2] ?? "", isEnd: head[1] === "/", attributes, end: end + foot[0].length };
}

/** A stretch of clean HTML, or a picture in it that somebody may want to keep elsewhere. */
export type HtmlPiece = Buffer | InlinePicture;

/** Letters of a piece, and those that are handled between two pauses. */
const stretch = 64 * 1024;
/** Only pictures are longer than this; other values are left out then. */
const longestValue = 100_000;

class HtmlWriter {
  readonly #pieces: HtmlPiece[] = [];
  #text = "";

  write(html: string): void {
    this.#text += html;
    if (this.#text.length >= stretch) this.#endPiece();
  }

  #endPiece(): void {
    if (this.#text) this.#pieces.push(Buffer.from(this.#text));
    this.#text = "";
  }

  /** What the person wrote between the tags. */
  *writeText(html: string, from: number, to: number): Generator<undefined, void> {
    for (let at = from; at < to; yield) {
      const isWithinLetter = at + stretch < to && /[\ud800-\udbff]/.test(html.charAt(at + stretch - 1));
      const end = Math.min(to, isWithinLetter ? at + stretch - 1 : at + stretch);
      this.write(html.slice(at, end));
      at = end;
    }
  }

  writeTag(name: string, { classes = [], attributes = {}, always = "" }: Element, given: Tag): void {
    const read = (attribute: string) => {
      const value = given.attributes.get(attribute);
      return value === undefined || value.length > longestValue ? null : decode(value);
    };
    const shown = (read("class") ?? "").split(" ").filter((one) => classes.includes(one));
    this.write(`<${name}${always}`);
    if (shown.length > 0) this.write(` class="${shown.join(" ")}"`);
    for (const [attribute, check] of Object.entries(attributes)) {
      const picture = attribute === "src" && readPicture(given.attributes.get(attribute) ?? "");
      if (picture) {
        this.write(` ${attribute}="`);
        this.#endPiece();
        this.#pieces.push(picture);
        this.write('"');
        continue;
      }
      const value = read(attribute);
      const checked = value === null ? null : check(value);
      if (checked === null) continue;
      this.write(attribute === "checked" ? " checked" : ` ${attribute}="${encode(checked)}"`);
    }
    this.write(">");
  }

  end(): HtmlPiece[] {
    this.#endPiece();
    return this.#pieces;
  }
}

/** Deeper than anybody writes, and as deep as browsers go. */
const deepest = 400;

/**
 * Writes the HTML of a page anew, from known elements alone. Pages can be megabytes, so it pauses after every
 * tag, whatever becomes of it.
 */
export function* cleanHtml(html: string): Generator<undefined, HtmlPiece[]> {
  const writer = new HtmlWriter();
  const open: string[] = [];
  const close = (from: number) => {
    for (const name of open.splice(from).reverse()) writer.write(`</${name}>`);
  };
  for (let at = 0; at < html.length; yield) {
    const next = html.indexOf("<", at);
    if (next !== at) yield* writer.writeText(html, at, next < 0 ? html.length : next);
    if (next < 0) break;
    const tag = readTag(html, next);
    at = tag?.end ?? next + 1;
    if (!tag) {
      writer.write("&lt;");
      continue;
    }
    const element = known.get(tag.name);
    if (!element) continue;
    if (tag.isEnd) {
      const place = open.lastIndexOf(tag.name);
      if (place >= 0) close(place);
    } else if (element.isVoid || open.length < deepest) {
      writer.writeTag(tag.name, element, tag);
      if (!element.isVoid) open.push(tag.name);
    }
  }
  close(0);
  return writer.end();
}
