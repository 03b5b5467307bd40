/*
 * Draws a text block by putting the shared `EditableText` into the markup of its kind. `TextBlock`
 * works out the direction and the wrapper for nested blocks, then passes both with the text to the
 * entry of `looks` for that kind. Code is the exception and brings its own editor. Ticking,
 * folding and changing an icon do not keep state here: they send a changed copy of the block
 * through `props.onChange`.
 */
import { ChevronRight } from "lucide-react";
import { type MouseEvent, type ReactNode, useState } from "react";
import type { BlockOf } from "../../model/kinds/blockKind.ts";
import { isKnownKind } from "../../model/kinds/blockKinds.ts";
import type { TextBlock as TextRecord } from "../../model/records.ts";
import { plainInlineText } from "../../model/text/inlineMarks.ts";
import { chipsToLabels } from "../../model/text/mentionChips.ts";
import { textDirection } from "../../model/text/textDirection.ts";
import { headingLevels } from "../list/headings.ts";
import { CodeText } from "./code/CodeText.tsx";
import { EditableText } from "./EditableText.tsx";
import type { TextBlockProps } from "./textBlockProps.ts";
import { useLineDirection } from "./useLineDirection.ts";
import "../../ui/fields/fields.css";
import "./textBlock.css";

const calloutIcons = ["💡", "✨", "📌", "\u26A0\uFE0F", "✅"];
/**
 * An icon outside the list has index -1 and so moves to the first one; after the last, (4 + 1) % 5
 * leads back to the first as well.
 */
const nextCalloutIcon = (icon: string) =>
  calloutIcons[(calloutIcons.indexOf(icon) + 1) % calloutIcons.length];

/** A press on what stands beside a text leaves the caret where somebody writes. */
const keepCaret = (event: MouseEvent) => event.preventDefault();

/**
 * What `TextBlock` prepares for a look. A look decides where each part goes, and a part it does
 * not place is not shown.
 */
interface TextParts {
  props: TextBlockProps;
  text: ReactNode;
  /** What stands beside a text, and below it, is on the side where the text begins. */
  dir: "ltr" | "rtl" | undefined;
  /** The blocks inside. */
  nested: ReactNode;
}

type Look<Kind extends TextRecord> = (block: Kind, parts: TextParts) => ReactNode;

const heading: Look<BlockOf<"heading1">> = ({ type }, { text }) => (
  // The title of the page is the first level.
  <div
    role="heading"
    aria-level={headingLevels[type as keyof typeof headingLevels] + 1}
    className={`text-${type}`}
  >
    {text}
  </div>
);

/**
 * Takes a function and not a fixed mark, because the number of a numbered item comes from the
 * props of each block.
 */
const listItem = (markOf: (parts: TextParts) => string): Look<BlockOf<"bulleted">> =>
  function drawItem(_block, parts) {
    return (
      <>
        <div className="text-line" dir={parts.dir}>
          <span className="line-mark" translate="no">
            {markOf(parts)}
          </span>
          {parts.text}
        </div>
        {parts.nested}
      </>
    );
  };

/** What each kind adds to its text. */
const looks: { readonly [Type in TextRecord["type"]]: Look<BlockOf<Type, TextRecord>> } = {
  // A paragraph adds no element around its text. Like headings, quotes and code, it does not place
  // `nested`.
  paragraph: (_block, { text }) => text,
  heading1: heading,
  heading2: heading,
  heading3: heading,
  quote: (_block, { text, dir }) => (
    <div className="text-quote" dir={dir}>
      {text}
    </div>
  ),
  // The checkbox is named after the text without its markers, so "**milk**" is announced as
  // "milk", and an empty to-do as "Done". Translation is turned off when the name is the user's
  // own text, but left on for the fixed word.
  todo: (block, { props, text, dir, nested }) => (
    <>
      <div className={block.checked ? "text-line is-done" : "text-line"} dir={dir}>
        <span className="line-mark" onMouseDown={keepCaret}>
          <input
            type="checkbox"
            className="checkbox"
            aria-label={plainInlineText(chipsToLabels(block.content)) || "Done"}
            translate={block.content ? "no" : undefined}
            checked={block.checked}
            onChange={(event) => props.onChange({ ...block, checked: event.target.checked })}
          />
        </span>
        {text}
      </div>
      {nested}
    </>
  ),
  bulleted: listItem(() => "•"),
  numbered: listItem(({ props }) => `${props.number ?? 1}.`),
  // A missing `open` counts as open; just an explicit false folds the toggle. Folded blocks are
  // taken out of the document, not hidden by style.
  toggle: (block, { props, text, dir, nested }) => {
    const isOpen = block.open !== false;
    return (
      <>
        <div className="text-line toggle-summary" dir={dir}>
          <button
            type="button"
            className="line-mark toggle-chevron"
            aria-expanded={isOpen}
            aria-label={isOpen ? "Collapse toggle" : "Expand toggle"}
            onMouseDown={keepCaret}
            onClick={() => props.onChange({ ...block, open: !isOpen })}
          >
            <ChevronRight size={16} className="points-along" />
          </button>
          {text}
        </div>
        {isOpen && nested}
      </>
    );
  },
  callout: (block, { props, text, dir, nested }) => {
    const icon = block.calloutIcon ?? "💡";
    return (
      <div className="text-callout" dir={dir}>
        <button
          type="button"
          className="callout-icon"
          aria-label="Change icon"
          onMouseDown={keepCaret}
          onClick={() => props.onChange({ ...block, calloutIcon: nextCalloutIcon(icon) })}
        >
          {icon}
        </button>
        <div className="callout-words">
          {text}
          {nested}
        </div>
      </div>
    );
  },
  // `text` is left out here, so the `EditableText` element made for it is never mounted and
  // `CodeText` is the sole editor.
  code: (block, { props }) => <CodeText {...props} block={block} />,
};

/** A text block: its text within what the kind adds, and the blocks nested in it. */
export function TextBlock(props: TextBlockProps) {
  const { block, nestedBlocks } = props;
  const [hasCaret, setCaret] = useState(false);
  // Knowing whether the caret is here lets a line keep its direction while somebody types in it
  // and turn after they leave.
  const lineDir = useLineDirection(block.content, hasCaret);
  // A paragraph has nothing beside its text to align, so it gets no direction of its own. Other
  // kinds need a definite one for their marks, and fall back to the content when the line gives
  // none.
  const dir = block.type === "paragraph" ? undefined : (lineDir ?? textDirection(block.content));
  const nested = nestedBlocks && (
    <div className="nested-blocks" dir={dir}>
      {nestedBlocks}
    </div>
  );
  // Kinds of later versions are shown as texts.
  const look = looks[isKnownKind(block.type) ? block.type : "paragraph"] as Look<TextRecord>;
  // Looks are called as plain functions, not rendered as components. A hook used in one would
  // count as a hook of `TextBlock` and break the hook order when the kind changes.
  return look(block, {
    props,
    text: <EditableText {...props} dir={lineDir} onCaret={setCaret} />,
    dir,
    nested,
  });
}
