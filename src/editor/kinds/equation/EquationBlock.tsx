/*
 * Shows an equation typeset, as a button that opens its source for editing. While the source is
 * edited, each change goes straight into the record and a preview below follows it, so closing the
 * editor has nothing left to save. Both views draw through Typeset, which shows the bare source
 * until the typesetter has loaded.
 */
import { useEffect, useRef, useState } from "react";
import type { EquationBlock as EquationRecord } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { useTypesetter } from "./useTypesetter.ts";
import "./equationBlock.css";

function Typeset({ source }: { source: string }) {
  // Null until both the typesetter and its style sheet have arrived; the hook then causes a render
  // with the real function.
  const render = useTypesetter();
  if (!render) return <span className="equation-plain">{source}</span>;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
  return <span dangerouslySetInnerHTML={{ __html: render(source, true) }} />;
}

interface SourceProps {
  expression: string;
  onChange(source: string): void;
  onDone(): void;
}

/** The source being written, with what it comes to below. */
function EquationSource({ expression, onChange, onDone }: SourceProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once, when editing opens: the caret goes behind the last character, so writing continues
  // where it ended, and the page does not jump to the field.
  useEffect(() => {
    const source = field.current;
    source?.focus({ preventScroll: true });
    source?.setSelectionRange(source.value.length, source.value.length);
  }, []);

  // The field grows with its source: one line still gets two rows, four lines get four. A source
  // of nothing but blanks has no preview.
  return (
    <div className="equation-source">
      <textarea
        ref={field}
        dir="ltr"
        translate="no"
        aria-label="TeX"
        spellCheck={false}
        placeholder="E = mc^2"
        rows={Math.max(2, expression.split("\n").length)}
        value={expression}
        onChange={(event) => onChange(event.target.value)}
        onBlur={onDone}
        onKeyDown={(event) => {
          const isEnter = event.key === "Enter" && (event.ctrlKey || event.metaKey) && !event.shiftKey;
          // Enter alone makes a new line, and keys that belong to an input method are left to it.
          // Only Escape or Ctrl/Cmd+Enter without Shift gets past here, and is then kept from
          // handlers further up.
          if (isImeKey(event.nativeEvent) || (event.key !== "Escape" && !isEnter)) return;
          event.preventDefault();
          event.stopPropagation();
          onDone();
        }}
      />
      {expression.trim() && (
        <div className="equation-preview" translate="no" dir="ltr">
          <Typeset source={expression} />
        </div>
      )}
      <p className="equation-hint">TeX · Ctrl+Enter or Esc when done</p>
    </div>
  );
}

/** An equation. Its source is stored letter by letter, as texts are: what is half written cannot be lost. */
export function EquationBlock({ block, onUpdate }: BlockKindProps<EquationRecord>) {
  const { expression } = block;
  // A block without source opens in the editor. This is read at mounting only, so emptying the
  // source later does not switch modes; leaving it blank shows the button with the "empty" class.
  const [isEditing, setEditing] = useState(expression === "");
  if (isEditing) {
    return (
      <EquationSource
        expression={expression}
        onChange={(source) => onUpdate((equation) => ({ ...equation, expression: source }))}
        onDone={() => setEditing(false)}
      />
    );
  }
  return (
    <button
      type="button"
      className={expression.trim() ? "equation" : "equation empty"}
      data-tip="Edit equation"
      aria-label="Edit equation"
      onClick={() => setEditing(true)}
    >
      <span translate="no" dir="ltr">
        <Typeset source={expression} />
      </span>
    </button>
  );
}
