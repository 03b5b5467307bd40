/**
 * Builds HTML and SVG elements from a name, attributes and children. Both makers create the bare
 * element and pass it to fill, which leaves out attributes whose value is undefined but sets empty
 * strings, and appends strings as text, never as markup.
 */
type Attributes = Readonly<Record<string, string | undefined>>;
type Child = Node | string;

function fill<Made extends Element>(made: Made, attributes: Attributes, children: readonly Child[]): Made {
  for (const [name, value] of Object.entries(attributes))
    if (value !== undefined) made.setAttribute(name, value);
  made.append(...children);
  return made;
}

/** Makes an element; texts in it stay texts. */
export function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  attributes: Attributes = {},
  ...children: readonly Child[]
): HTMLElementTagNameMap[Name] {
  return fill(document.createElement(name), attributes, children);
}

/** The same for drawings. */
export function drawn<Name extends keyof SVGElementTagNameMap>(
  name: Name,
  attributes: Attributes = {},
  ...children: readonly Child[]
): SVGElementTagNameMap[Name] {
  // SVG elements need their namespace; made with createElement, they would be unknown HTML
  // elements and draw nothing.
  return fill(document.createElementNS("http://www.w3.org/2000/svg", name), attributes, children);
}

/** An icon of lines on 24 by 24 units. */
export function icon(...paths: readonly string[]): SVGElement {
  const lines = paths.map((d) => drawn("path", { d }));
  return drawn("svg", { class: "icon", viewBox: "0 0 24 24", "aria-hidden": "true" }, ...lines);
}
