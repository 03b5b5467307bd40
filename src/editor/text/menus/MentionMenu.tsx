/*
 * Draws the floating menu at the caret, either as a list of options or as a date panel. It holds
 * no choice of its own: the index and the mode come in as props, and hovering, picking and closing
 * go out through callbacks. The panel takes the focus, the list doesn't.
 */
import { useEffect, useRef } from "react";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { MenuCaption } from "../../../ui/menu/MenuItem.tsx";
import { MentionDatePanel } from "./MentionDatePanel.tsx";
import type { MenuOption } from "./menuOptions.tsx";
import "./mentionMenu.css";

/**
 * The text's aria-activedescendant is set from this too, so both sides must use it for the chosen
 * option to be found.
 */
export const optionElementId = (option: MenuOption) => `mention-${option.id}`;

interface MentionMenuProps {
  /** Where the caret stands on the screen. */
  rect: DOMRect;
  options: readonly MenuOption[];
  /**
   * Is -1 when no option is chosen; no row is then marked as selected.
   */
  index: number;
  /** A calendar is shown in place of the list. */
  picking: "date" | "remind" | false;
  onHover(index: number): void;
  onPick(option: MenuOption): void;
  onPickTime(token: string): void;
  onClose(): void;
}

/**
 * Labels in these sections hold names and titles that people wrote, so each finds its own
 * direction.
 */
const ownSections: readonly MenuOption["section"][] = ["People", "Pages", "Records"];

/** The list at the caret. The text keeps the focus and hands over its keys. */
function OptionList({ options, index, onHover, onPick }: MentionMenuProps) {
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Captions sit inside the wrapper of an option, which keeps the children in step with the
    // index. For -1 there is no child, and nothing scrolls.
    list.current?.children[index]?.scrollIntoView({ block: "nearest" });
  }, [index]);

  // Preventing the default of a mouse press keeps the focus in the text. A caption appears
  // wherever the section changes, so options must arrive grouped by section.
  return (
    <div className="mention-content" onMouseDown={(event) => event.preventDefault()}>
      <div ref={list} role="listbox" aria-label="Mention" className="mention-options">
        {options.map((option, at) => (
          <div key={option.id} role="presentation">
            {option.section !== options[at - 1]?.section && (
              <MenuCaption>{option.section === "Reminder" ? "Remind" : option.section}</MenuCaption>
            )}
            <button
              type="button"
              id={optionElementId(option)}
              role="option"
              aria-selected={at === index}
              tabIndex={-1}
              className="menu-item"
              onPointerMove={() => at !== index && onHover(at)}
              onClick={() => onPick(option)}
            >
              <span className="mention-icon">{option.icon}</span>
              <span
                className="menu-item-label"
                dir={ownSections.includes(option.section) ? "auto" : undefined}
              >
                {option.label}
              </span>
              {option.hint && <span className="menu-item-hint">{option.hint}</span>}
            </button>
          </div>
        ))}
      </div>
      <p className="mention-footer">↑↓ to navigate · ↵ to select · Esc to close</p>
    </div>
  );
}

export function MentionMenu(props: MentionMenuProps) {
  // The key differs between the list and each panel, so React mounts a new FloatingMenu when the
  // mode changes.
  const { rect, picking, onPickTime, onClose } = props;
  return (
    <FloatingMenu
      key={picking || "list"}
      anchorBox={rect}
      className="mention-menu stays-at-anchor"
      label="Mention"
      role="group"
      takesFocus={picking !== false}
      onClose={onClose}
    >
      {picking ? (
        <MentionDatePanel mode={picking} onPick={onPickTime} onClose={onClose} />
      ) : (
        <OptionList {...props} />
      )}
    </FloatingMenu>
  );
}
