import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { EquationBlock as EquationRecord } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { useTypesetter } from "./useTypesetter.ts";
import "./equationBlock.css";

function Typeset({ source }: { source: string }) {
  const render = useTypesetter();
  if (!render) return <span className="equation-plain">{source}</span>;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the typesetter escapes what it is given
  return <span dangerouslySetInnerHTML={{ __html: render(source, true) }} />;
}

/** The source being written, with what it comes to below. */
function EquationSource({ expression, onDone }: { expression: string; onDone(source: string): void }) {
  const [draft, setDraft] = useState(expression);
  const field = useRef<HTMLTextAreaElement>(null);
  const isDone = useRef(false);
  const finish = () => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(draft);
  };
  /** A shortcut can lead to another page while the field still has the focus. */
  const keepDraft = useEffectEvent(() => {
    if (draft !== expression) finish();
  });
  useEffect(() => {
    const source = field.current;
    source?.focus({ preventScroll: true });
    source?.setSelectionRange(source.value.length, source.value.length);
    return () => keepDraft();
  }, []);

  return (
    <div className="equation-source">
      <textarea
        ref={field}
        dir="ltr"
        translate="no"
        aria-label="TeX"
        spellCheck={false}
        placeholder="E = mc^2"
        rows={Math.max(2, draft.split("\n").length)}
        value={draft}
        onChange={(event) => setDraft(event.target.value)}
        onBlur={finish}
        onKeyDown={(event) => {
          const isEnter = event.key === "Enter" && (event.ctrlKey || event.metaKey);
          if (isImeKey(event.nativeEvent) || (event.key !== "Escape" && !isEnter)) return;
          event.preventDefault();
          event.stopPropagation();
          finish();
        }}
      />
      {draft.trim() && (
        <div className="equation-preview" translate="no" dir="ltr">
          <Typeset source={draft} />
        </div>
      )}
      <p className="equation-hint">TeX · Ctrl+Enter or Esc when done</p>
    </div>
  );
}

export function EquationBlock({ block, onUpdate }: BlockKindProps<EquationRecord>) {
  const { expression } = block;
  const [isEditing, setEditing] = useState(expression === "");
  if (isEditing) {
    return (
      <EquationSource
        expression={expression}
        onDone={(source) => {
          setEditing(false);
          if (source !== expression) onUpdate((equation) => ({ ...equation, expression: source }));
        }}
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
