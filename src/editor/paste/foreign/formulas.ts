/*
 * Formulas of web pages. Browsers copy how they are built, seldom how they were written: they are written
 * again here, as the content of one plain "math" element.
 */

function wrapped(element: Element | undefined): string {
  // A missing part gives "{}", and a single character needs no braces. Longer parts do: x with the
  // exponent 10 becomes x^{10}, since without them only the 1 would be raised.
  const formula = element ? writeFormula(element) : "";
  return formula.length === 1 ? formula : `{${formula}}`;
}
/**
 * Drops the invisible operators for applying, multiplying and the like, then escapes characters
 * that TeX would read as syntax.
 */
const plain = (element: Element) =>
  (element.textContent ?? "").replace(/[\u2061-\u2064]/g, "").replace(/[{}%#&$]/g, "\\$&");
const inner = (element: Element) => [...element.children].map(writeFormula).join("");

const writers: Record<string, (element: Element, parts: Element[]) => string> = {
  annotation: () => "",
  mtext: (element) => `\\text{${plain(element)}}`,
  mfrac: (_element, [above, below]) =>
    `\\frac{${above ? writeFormula(above) : ""}}{${below ? writeFormula(below) : ""}}`,
  msqrt: (element) => `\\sqrt{${inner(element)}}`,
  // MathML names the base first, TeX the degree: x and 3 become \sqrt[3]x.
  mroot: (_element, [base, degree]) => `\\sqrt[${degree ? writeFormula(degree) : ""}]${wrapped(base)}`,
  msup: (_element, [base, above]) => `${wrapped(base)}^${wrapped(above)}`,
  msub: (_element, [base, below]) => `${wrapped(base)}_${wrapped(below)}`,
  msubsup: (_element, [base, below, above]) => `${wrapped(base)}_${wrapped(below)}^${wrapped(above)}`,
  mtr: (element) => `${[...element.children].map(writeFormula).join("&")}\\\\`,
  mtable: (element) => `\\begin{matrix}${inner(element)}\\end{matrix}`,
};
/**
 * Their children come in the same order, so a sum over i=1 and n becomes ∑_{i=1}^n.
 */
const sameAs: Record<string, string> = { mover: "msup", munder: "msub", munderover: "msubsup" };

function writeFormula(element: Element): string {
  const tag = element.localName;
  const write = writers[sameAs[tag] ?? tag];
  if (write) return write(element, [...element.children]);
  // Elements without a writer, such as rows and cells, just join what their children give.
  if (element.childElementCount > 0) return inner(element);
  const text = plain(element).trim();
  // Without this, "sin" would read as a product of three letters.
  return tag === "mi" && /^\w{2,}$/.test(text) ? `\\operatorname{${text}}` : text;
}

const frames = ".katex,.MathJax,mjx-container,.mwe-math-element";

export function restoreFormulas(body: Element): void {
  const replace = (old: Element, formula: string) => {
    const written = body.ownerDocument.createElement("math");
    written.textContent = formula.trim();
    old.replaceWith(written);
  };
  for (const formula of body.querySelectorAll("math")) {
    const source = formula.querySelector('annotation[encoding="application/x-tex"]')?.textContent;
    // The frame also holds the drawn copy, which would otherwise stay beside the formula as text.
    replace(formula.closest(frames) ?? formula, source ?? writeFormula(formula));
  }
  // Runs second, when pictures within replaced frames are already gone. "{\displaystyle x^2}"
  // leaves "x^2".
  for (const picture of body.querySelectorAll('img[alt^="{\\\\displaystyle"],img[alt^="{\\\\textstyle"]')) {
    replace(picture, (picture.getAttribute("alt") ?? "").replace(/^\{\\\w+style\s?|\}$/g, ""));
  }
}
