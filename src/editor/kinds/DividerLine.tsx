import type { ContentProps } from "../shell/shellProps.ts";

/** The line of a divider; a click on it opens the menu that its handle opens. */
export function DividerLine({ shell: { block, fx } }: ContentProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys for blocks open the menu, too
    <div className="divider-line" onClick={() => fx.setBlockMenuFor(block.id)} />
  );
}
