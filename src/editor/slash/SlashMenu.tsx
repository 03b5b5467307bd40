/*
 * Floats a list of block entries at the text in which a slash was typed. The chosen index lives in
 * the slash state, not here: moving the pointer over an entry writes a new index, and a click
 * changes the block's type. Focus never enters the menu, so mouse presses are kept from taking it
 * and the text itself is told which entry is active.
 */
import { useEffect, useId, useRef, useState } from "react";
import { marks } from "../../seams/blockMarks.ts";
import type { SlashEntry } from "../../seams/blockProps.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import type { BlockOperations, SlashState } from "../blockList.ts";
import "./slashMenu.css";

interface SlashMenuProps {
  slash: SlashState;
  results: readonly SlashEntry[];
  fx: BlockOperations;
}

/** The entries for what was typed after a "/". The text keeps the focus and hands over its keys. */
export function SlashMenu({ slash, results, fx }: SlashMenuProps) {
  const { blockId, query, index } = slash;
  // Holds the editable text, not the menu: it is the anchor and also carries the ARIA attribute.
  const surface = useRef<HTMLElement>(null);
  const entries = useRef<HTMLDivElement>(null);
  // English in an Arabic interface begins on the other side, and the menu with it.
  const [align, setAlign] = useState<"left" | "right">("left");
  // Entry ids are this id plus their position, which keeps them unique on the page and lets the
  // text refer to them.
  const listId = useId();
  useEffect(() => {
    // Scrolls only when the entry is out of sight; with no entry at that index nothing happens.
    entries.current?.children[index]?.scrollIntoView({ block: "nearest" });
  }, [index]);
  // The text keeps the focus: it says which entry is chosen.
  useEffect(() => {
    // React attaches refs before it runs effects, so the hidden span has already found the text by
    // now.
    const text = surface.current;
    text?.setAttribute("aria-activedescendant", `${listId}-${index}`);
    // Runs before each new index and on closing, so the text never points to an entry that is
    // gone.
    return () => text?.removeAttribute("aria-activedescendant");
  }, [listId, index]);

  return (
    <>
      <span
        hidden
        ref={(here) => {
          // The span shows nothing. It is a foothold in the block's shell from which the editable
          // text can be found.
          const text = here?.closest(`.${marks.shell}`)?.querySelector<HTMLElement>(marks.editable);
          if (!text) return;
          surface.current = text;
          // Compares the text's direction with the page's: left-to-right text on a right-to-left
          // page aligns the menu to the right.
          const isAlongPage = getComputedStyle(text).direction === getComputedStyle(document.body).direction;
          setAlign(isAlongPage ? "left" : "right");
        }}
      />
      <FloatingMenu
        anchorRef={surface}
        align={align}
        className="slash-menu stays-at-anchor"
        label="Add a block"
        role="group"
        takesFocus={false}
        onClose={() => fx.setSlash(null)}
      >
        <div className="slash-content" onMouseDown={(event) => event.preventDefault()}>
          <p className="slash-title">{query ? `Blocks matching “${query}”` : "Add a block"}</p>
          <div ref={entries} role="listbox" aria-label="Add a block" className="slash-entries">
            {results.map(({ type, label, description, icon: Icon }, at) => (
              <button
                key={type}
                type="button"
                id={`${listId}-${at}`}
                role="option"
                aria-selected={at === index}
                tabIndex={-1}
                className="slash-entry"
                onPointerMove={() => at !== index && fx.setSlash({ ...slash, index: at })}
                onClick={() => fx.changeType(blockId, type, true)}
              >
                <span className="slash-icon">
                  <Icon size={17} />
                </span>
                <b>{label}</b>
                <small>{description}</small>
              </button>
            ))}
          </div>
          <p className="slash-footer">Type to filter · ↑↓ to navigate · ↵ to select</p>
        </div>
      </FloatingMenu>
    </>
  );
}
