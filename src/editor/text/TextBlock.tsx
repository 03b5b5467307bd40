import { ChevronRight } from "lucide-react";
import type { MouseEvent } from "react";
import { headingLevels } from "../list/headings.ts";
import { CodeText } from "./code/CodeText.tsx";
import { EditableText } from "./EditableText.tsx";
import { textDirection } from "./inline/textDirection.ts";
import type { TextBlockProps } from "./textBlockProps.ts";
import "../../ui/fields/fields.css";
import "./textBlock.css";

const calloutIcons = ["💡", "✨", "📌", "\u26A0\uFE0F", "✅"];
const nextCalloutIcon = (icon: string) =>
  calloutIcons[(calloutIcons.indexOf(icon) + 1) % calloutIcons.length];

/** A press on what stands beside a text leaves the caret where somebody writes. */
const keepCaret = (event: MouseEvent) => event.preventDefault();

/** A text block: its text within what the kind adds, and the blocks nested in it. */
export function TextBlock(props: TextBlockProps) {
  const { block, number, toggleChildren, onChange } = props;
  // What stands beside a text, and below it, is on the side where the text begins.
  const dir = block.type === "paragraph" ? undefined : textDirection(block.content);
  const nested = toggleChildren && (
    <div className="nested-blocks" dir={dir}>
      {toggleChildren}
    </div>
  );
  switch (block.type) {
    case "code":
      return <CodeText {...props} block={block} />;
    case "heading1":
    case "heading2":
    case "heading3":
      return (
        // The title of the page is the first level.
        <div role="heading" aria-level={headingLevels[block.type] + 1} className={`text-${block.type}`}>
          <EditableText {...props} />
        </div>
      );
    case "quote":
      return (
        <div className="text-quote" dir={dir}>
          <EditableText {...props} />
        </div>
      );
    case "todo":
      return (
        <>
          <div className={block.checked ? "text-line is-done" : "text-line"} dir={dir}>
            <span className="line-mark" onMouseDown={keepCaret}>
              <input
                type="checkbox"
                className="checkbox"
                aria-label="Done"
                checked={block.checked}
                onChange={(event) => onChange({ ...block, checked: event.target.checked })}
              />
            </span>
            <EditableText {...props} />
          </div>
          {nested}
        </>
      );
    case "bulleted":
    case "numbered":
      return (
        <>
          <div className="text-line" dir={dir}>
            <span className="line-mark" translate="no">
              {block.type === "bulleted" ? "•" : `${number ?? 1}.`}
            </span>
            <EditableText {...props} />
          </div>
          {nested}
        </>
      );
    case "toggle": {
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
              onClick={() => onChange({ ...block, open: !isOpen })}
            >
              <ChevronRight size={16} className="points-along" />
            </button>
            <EditableText {...props} />
          </div>
          {isOpen && nested}
        </>
      );
    }
    case "callout": {
      const icon = block.calloutIcon ?? "💡";
      return (
        <div className="text-callout" dir={dir}>
          <button
            type="button"
            className="callout-icon"
            aria-label="Change icon"
            onMouseDown={keepCaret}
            onClick={() => onChange({ ...block, calloutIcon: nextCalloutIcon(icon) })}
          >
            {icon}
          </button>
          <EditableText {...props} />
        </div>
      );
    }
    default:
      return <EditableText {...props} />;
  }
}
