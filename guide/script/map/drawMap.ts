/*
 * Draws the guide's articles as an SVG map of linked dots and returns it together with a legend of
 * the sections. Links become pairs of node objects, settle gives the nodes their places, and only
 * then are lines and dots made from them. Lines keep the order of the edges, which the
 * highlighting relies on to find the lines of a dot.
 */
import { drawn, element } from "../element.ts";
import type { Library } from "../search/library.ts";
import type { Site } from "../site.ts";
import { type MapNode, settle } from "./settle.ts";

interface ArticleNode extends MapNode {
  slug: string;
  section: string;
}

/** The articles as dots, with lines between those of which one leads to the other, and what the colours mean. */
export function drawMap({ SECTIONS, here, href, words }: Site, links: Library["links"]): Element[] {
  // The group is the section's index in the full list, empty sections included. The legend counts
  // the same way, so the colours agree.
  const nodes: ArticleNode[] = SECTIONS.flatMap(([section, articles], group) =>
    articles.map(([slug, title]) => ({ slug, title, section, group, x: 0, y: 0 })),
  );
  const bySlug = new Map(nodes.map((node) => [node.slug, node]));
  const edges = links.flatMap(([from, to]) => {
    const [a, b] = [bySlug.get(from), bySlug.get(to)];
    // A link whose start or end is not among the articles is dropped.
    return a && b ? [[a, b] as const] : [];
  });
  // Changes x and y of the nodes in place; until then they all lie at 0, 0.
  settle(nodes, edges, SECTIONS.length);

  const lines = edges.map(([a, b]) =>
    drawn("line", { x1: `${a.x}`, y1: `${a.y}`, x2: `${b.x}`, y2: `${b.y}` }),
  );
  const dots = new Map(
    nodes.map((node) => {
      const { slug, title, section, group, x, y } = node;
      // The root makes dots grow ever more slowly: 5 without links, 9.8 with four.
      const radius = 5 + 2.4 * Math.sqrt(edges.filter((edge) => edge.includes(node)).length);
      const dot = drawn(
        "a",
        { href: href(slug), class: `map-node g${group}${slug === here ? " here" : ""}` },
        drawn("title", {}, `${section}: ${title}`),
        drawn("circle", { cx: `${x}`, cy: `${y}`, r: `${radius}` }),
        drawn("text", { x: `${x}`, y: `${y + radius + 13}` }, title),
      );
      return [node, dot] as const;
    }),
  );

  const xs = nodes.map(({ x }) => x);
  const ys = nodes.map(({ y }) => y);
  // The margins leave room for the titles, which are wider than the dots and stand below them.
  // Dots from x -100 to 200 give a left edge of -190 and a width of 200 + 90 + 190 = 480.
  const left = Math.min(...xs) - 90;
  const top = Math.min(...ys) - 30;
  const drawing = drawn(
    "svg",
    {
      viewBox: `${left} ${top} ${Math.max(...xs) + 90 - left} ${Math.max(...ys) + 40 - top}`,
      // An image would hide its links from screen readers.
      role: "group",
      "aria-label": words.map,
    },
    drawn("g", { class: "map-edges" }, ...lines),
    drawn("g", { class: "map-nodes" }, ...dots.values()),
  );

  for (const [node, dot] of dots) {
    const own = edges.flatMap((edge, index) => (edge.includes(node) ? [{ edge, line: lines[index] }] : []));
    // Takes in the lines of this dot and the dots at both ends. The dot itself turns up again
    // here, which does no harm because the class is set to a given state, not flipped.
    const around = own.flatMap(({ edge, line }) => [line, ...edge.map((end) => dots.get(end))]);
    const light = (isLit: boolean) => {
      drawing.classList.toggle("focus", isLit);
      for (const part of [dot, ...around]) part?.classList.toggle("lit", isLit);
    };
    // Focus does for the keyboard what the pointer does for the mouse.
    for (const type of ["pointerenter", "focus"]) dot.addEventListener(type, () => light(true));
    for (const type of ["pointerleave", "blur"]) dot.addEventListener(type, () => light(false));
  }

  const legend = SECTIONS.flatMap(([title, articles], group) =>
    articles.length > 0 ? [element("span", { class: `g${group}` }, title)] : [],
  );
  return [
    element("div", { class: "map-drawing" }, drawing),
    element("div", { class: "map-legend" }, ...legend),
  ];
}
