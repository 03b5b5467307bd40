/** The fields that the style sheets let grow with their text (`field-sizing`). */
const growing = ".text-area, .cell-lines, .formula-text, .agent-composer textarea";

function fitHeight(field: HTMLElement): void {
  const { style } = field;
  style.blockSize = "auto";
  const edges = field.offsetHeight - field.clientHeight;
  style.blockSize = `${field.scrollHeight + edges}px`;
}

function fitWithin(node: Node | null): void {
  if (!(node instanceof Element)) return;
  const field = node.closest<HTMLElement>(growing);
  if (field) fitHeight(field);
  else for (const inner of node.querySelectorAll<HTMLElement>(growing)) fitHeight(inner);
}

/** Does the same in browsers that don't know that property yet. The answer ends it. */
export function growFields(): () => void {
  const onInput = ({ target }: Event) => fitWithin(target as Node);
  const onResize = () => fitWithin(document.body);
  // A text that is set from outside changes the text inside the element, too.
  const observer = new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      if (target instanceof HTMLTextAreaElement) fitWithin(target);
      else for (const node of addedNodes) fitWithin(node);
    }
  });
  document.addEventListener("input", onInput);
  window.addEventListener("resize", onResize);
  observer.observe(document.body, { childList: true, characterData: true, subtree: true });
  onResize();
  return () => {
    document.removeEventListener("input", onInput);
    window.removeEventListener("resize", onResize);
    observer.disconnect();
  };
}
