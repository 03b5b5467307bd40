/*
 * Draws the editable element of a text block and passes its events to a `TextSurface`, which draws
 * the content; React renders no children into the element. After each render the surface gets the
 * current props, and it reports through `onMenu` when a menu should open. Key and press handlers
 * also receive `targets`, through which they open the date editor or a database row. The two menus
 * are loaded lazily and stand beside the editable element, not in it.
 */
import { use, useLayoutEffect, useState } from "react";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Direction } from "../../model/text/textDirection.ts";
import { DatabaseActionsContext, DatabaseIndexContext } from "../../seams/workspaceContexts.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import type { OpenTrigger } from "./menus/TriggerWatch.ts";
import { NestingLevelContext } from "./nestingLevel.ts";
import { handleSurfaceCopy } from "./surface/copyText.ts";
import { handleSurfacePaste } from "./surface/pasteText.ts";
import { handleSurfaceKey } from "./surface/surfaceKeys.ts";
import { handleSurfacePress, type PressedDate } from "./surface/surfacePress.ts";
import { TextSurface } from "./surface/TextSurface.ts";
import type { TextBlockProps } from "./textBlockProps.ts";

const InlineMenu = lazyPart(() => import("./menus/InlineMenu.tsx").then((file) => file.InlineMenu), {
  isUrgent: true,
});
const ChipDateEditor = lazyPart(() =>
  import("./menus/ChipDateEditor.tsx").then((file) => file.ChipDateEditor),
);

/**
 * These names serve twice: as the spoken label and as the placeholder. Names that should be spoken
 * but not shown belong in `spokenNames`.
 */
const names: Partial<Record<TextBlockProps["block"]["type"], string>> = {
  heading1: "Heading",
  heading2: "Heading",
  heading3: "Heading",
  todo: "To-do",
  toggle: "Toggle",
  quote: "Quote",
};

/** Kinds whose look says what they are to people who see it, and to the others their name. */
const spokenNames: typeof names = {
  bulleted: "Bulleted list",
  numbered: "Numbered list",
  callout: "Callout",
};

interface EditableTextProps extends TextBlockProps {
  /** Absent where the browser finds it by the first letter. */
  dir: Direction | undefined;
  /**
   * Called with true on focus and false on blur; `TextBlock` uses it to decide when the direction
   * of a line may turn.
   */
  onCaret(isHere: boolean): void;
}

/** The text of a block, with the menus that open in it. */
export function EditableText({ dir, onCaret, ...props }: EditableTextProps) {
  const { block, showParagraphPlaceholder } = props;
  // The initializer runs once per mounted component, so the surface and what it holds survive
  // rerenders.
  const [surface] = useState(() => new TextSurface());
  const [trigger, setTrigger] = useState<OpenTrigger | null>(null);
  const [date, setDate] = useState<PressedDate | null>(null);
  // There is no dependency list on purpose: the surface must see the props of each render, and a
  // layout effect hands them over before the browser paints.
  useLayoutEffect(() => surface.draw({ ...props, onMenu: setTrigger }));

  // Only texts that mention records listen to changes of databases.
  const mentionsRows = block.content.includes("@[row:");
  // `use` may be called conditionally, unlike other hooks, so a text without row mentions does not
  // subscribe to these contexts and is not redrawn when they change.
  const databases = mentionsRows ? use(DatabaseIndexContext) : null;
  const actions = mentionsRows ? use(DatabaseActionsContext) : null;
  // Looks for the database that holds the row and opens it there. The result is false when no
  // database has the row or the contexts give nothing, so the caller can tell that nothing was
  // opened.
  const openRow = (rowId: string) => {
    for (const { block: database } of databases?.values() ?? []) {
      if (!actions || !database.rows.some((row) => row.id === rowId)) continue;
      actions.openRow(database.id, rowId);
      return true;
    }
    return false;
  };

  const targets = { onEditDate: setDate, openRow };
  const name = names[block.type];
  const level = use(NestingLevelContext);
  const spoken = name ?? spokenNames[block.type] ?? "Text";
  return (
    <>
      <div
        ref={surface.attach}
        className="editable-text"
        contentEditable
        suppressContentEditableWarning
        role="textbox"
        aria-multiline="true"
        aria-label={level > 1 && isNestingBlock(block) ? `${spoken}, level ${level}` : spoken}
        tabIndex={0}
        dir={dir ?? "auto"}
        spellCheck
        data-editable="true"
        data-placeholder={name ?? (showParagraphPlaceholder ? "Type '/' for commands" : undefined)}
        onInput={surface.typing.onInput}
        onCompositionStart={surface.typing.onCompositionStart}
        onCompositionEnd={surface.typing.onCompositionEnd}
        onFocus={() => onCaret(true)}
        onBlur={() => {
          surface.onBlur();
          onCaret(false);
        }}
        onKeyDown={(event) => handleSurfaceKey(surface, event, targets)}
        onCopy={(event) => handleSurfaceCopy(surface, event)}
        onCut={(event) => handleSurfaceCopy(surface, event)}
        onPaste={(event) => handleSurfacePaste(surface, event)}
        onMouseDownCapture={(event) => handleSurfacePress(surface, event, targets)}
        onClick={(event) => {
          // Links are followed by `openLink` alone, also with a key held.
          if (event.target instanceof Element && event.target.closest("a")) event.preventDefault();
        }}
      />
      {trigger && <InlineMenu surface={surface} trigger={trigger} />}
      {date && <ChipDateEditor surface={surface} date={date} onChange={setDate} />}
    </>
  );
}
