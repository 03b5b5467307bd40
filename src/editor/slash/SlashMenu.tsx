import { useEffect, useRef, useState } from "react";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { type BlockOperations, marks, type SlashEntry, type SlashState } from "../contract.ts";
import "./slashMenu.css";

interface SlashMenuProps {
  slash: SlashState;
  results: readonly SlashEntry[];
  fx: BlockOperations;
}

/** The entries for what was typed after a "/". The text keeps the focus and hands over its keys. */
export function SlashMenu({ slash, results, fx }: SlashMenuProps) {
  const { blockId, query, index } = slash;
  const surface = useRef<HTMLElement>(null);
  const entries = useRef<HTMLDivElement>(null);
  // English in an Arabic interface begins on the other side, and the menu with it.
  const [align, setAlign] = useState<"left" | "right">("left");
  useEffect(() => {
    entries.current?.children[index]?.scrollIntoView({ block: "nearest" });
  }, [index]);

  return (
    <>
      <span
        hidden
        ref={(here) => {
          const text = here?.closest(`.${marks.shell}`)?.querySelector<HTMLElement>(marks.editable);
          if (!text) return;
          surface.current = text;
          const isAlongPage = getComputedStyle(text).direction === getComputedStyle(document.body).direction;
          setAlign(isAlongPage ? "left" : "right");
        }}
      />
      <FloatingMenu
        anchorRef={surface}
        align={align}
        className="slash-menu stays-at-anchor"
        label="Add a block"
        takesFocus={false}
        onClose={() => fx.setSlash(null)}
      >
        <div className="slash-content" onMouseDown={(event) => event.preventDefault()}>
          <p className="slash-title">{query ? `Blocks matching “${query}”` : "Add a block"}</p>
          <div ref={entries} className="slash-entries">
            {results.map(({ type, label, description, icon: Icon }, at) => (
              <button
                key={type}
                type="button"
                role="menuitem"
                aria-current={at === index}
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
