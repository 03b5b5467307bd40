import type { KeyboardEvent } from "react";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { BlockList } from "../blockList.ts";
import "./endCap.css";

/** The room below the last block, where writing goes on. */
export function EndCap({ list, isNested }: { list: BlockList; isNested: boolean }) {
  const continueWriting = () => {
    const last = list.blocks.at(-1);
    if (!last) return;
    if (isTextBlock(last) && last.content === "") {
      list.edit({ blocks: list.blocks, focus: { id: last.id, at: "end" } });
    } else list.fx.addAfter(last.id);
  };
  // Below a picture or a line the focus stands here: what is typed begins a new text.
  const writeBelow = (event: KeyboardEvent) => {
    const hasMod = event.ctrlKey || event.metaKey || event.altKey;
    if (event.key.length !== 1 || event.key === " " || hasMod) return;
    event.preventDefault();
    const fresh = createBlock("paragraph", event.key);
    list.edit({ blocks: [...list.blocks, fresh], focus: { id: fresh.id, at: "end" } });
    list.fx.handleSlashInput(fresh.id, event.key);
  };
  return (
    <button
      type="button"
      className="end-cap"
      tabIndex={isNested ? -1 : undefined}
      onClick={continueWriting}
      onKeyDown={writeBelow}
    >
      Click to continue writing…
    </button>
  );
}
