import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import type { CodeBlock } from "../../../model/records.ts";
import { marks } from "../../../seams/blockMarks.ts";
import { useComposedText } from "../../../store/workspace/useComposedText.ts";
import { lazyCode, lazyPart, useLazyCode } from "../../../ui/lazyPart.tsx";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import type { TextBlockProps } from "../textBlockProps.ts";
import { drawTokens } from "./drawTokens.ts";
import type { CodeToken, tokenizeCode } from "./tokenizeCode.ts";
import "./codeText.css";

const languages = ["Plain text", "JavaScript", "TypeScript", "Python", "SQL", "HTML", "CSS", "JSON", "Shell"];

const inOneColor: typeof tokenizeCode = (text) => [{ text }];
const tokenizer = lazyCode(
  () =>
    import("./tokenizeCode.ts").then(
      (file) => file.tokenizeCode,
      // Code can be read and written without its colours, too.
      () => inOneColor,
    ),
  { isUrgent: true, texts: "none" },
);

const CodeTools = lazyPart(() => import("./CodeTools.tsx").then((file) => file.CodeTools));

/** The coloured copy that lies under the text people edit. */
function CodeColors({ text, language }: { text: string; language: string }) {
  const colors = useRef<HTMLPreElement>(null);
  const drawn = useRef<readonly CodeToken[]>([]);
  const tokenize = useLazyCode(tokenizer) ?? inOneColor;
  useLayoutEffect(() => {
    if (!colors.current) return;
    // The line break that closes the text makes room for the line that a last one opens.
    const tokens = [...tokenize(text, language), { text: "\n" }];
    drawTokens(colors.current, drawn.current, tokens);
    drawn.current = tokens;
  }, [text, language, tokenize]);
  return <pre ref={colors} className="code-colors" dir="ltr" aria-hidden="true" />;
}

/** A block of code: a plain text area over its coloured copy. */
export function CodeText(props: Omit<TextBlockProps, "block"> & { block: CodeBlock }) {
  const { block, onChange, onEnter, onArrowOut, onBackspaceAtStart } = props;
  const { content } = block;
  const language = block.language || "Plain text";
  const wraps = block.wrap !== false;
  const field = useComposedText(content, (text) => onChange({ ...block, content: text }));

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (isImeKey(event.nativeEvent)) return;
    const area = event.currentTarget;
    const { selectionStart: start, selectionEnd: end, value } = area;
    const hasMod = event.ctrlKey || event.metaKey;
    const take = () => event.preventDefault();
    switch (event.key) {
      case "Tab":
        if (hasMod || event.altKey) return;
        take();
        area.setRangeText("  ", start, end, "end");
        onChange({ ...block, content: area.value });
        return;
      case "Enter":
        if (!hasMod || event.shiftKey) return;
        take();
        onEnter(value, "");
        return;
      case "Escape":
        // Tab writes spaces here, so there must be another way on: to the text below, or to the room for one.
        if (!onArrowOut(1))
          area.closest(marks.page)?.querySelector<HTMLElement>(":scope > .end-cap")?.focus();
        return;
      case "Backspace":
        if (value !== "") return;
        take();
        onBackspaceAtStart();
        return;
      case "ArrowUp":
      case "ArrowDown": {
        const isUp = event.key === "ArrowUp";
        const isAtEdge = isUp ? start === 0 : start === value.length;
        if (isAtEdge && !event.shiftKey && onArrowOut(isUp ? -1 : 1)) take();
      }
    }
  };

  return (
    <div className="code-block">
      <div className="code-tools">
        <select
          className="code-language"
          aria-label="Language"
          value={language}
          onChange={(event) => onChange({ ...block, language: event.target.value })}
        >
          {/* Pasted code may bring a language that is not in the list. */}
          {[...languages, ...(languages.includes(language) ? [] : [language])].map((name) => (
            <option key={name} value={name} translate={name === "Plain text" ? undefined : "no"}>
              {name}
            </option>
          ))}
        </select>
        <CodeTools
          text={content}
          wraps={wraps}
          onWrap={() => {
            const { wrap: _wrap, ...rest } = block;
            onChange(wraps ? { ...rest, wrap: false } : rest);
          }}
        />
      </div>
      <div className={wraps ? "code-body wraps" : "code-body"}>
        <div className="code-sheet">
          <CodeColors text={field.value} language={language} />
          <textarea
            {...field}
            className="code-area"
            dir="ltr"
            data-editable="true"
            // What stands behind it shows the same text: finding marks that one.
            data-not-content
            aria-label="Code"
            rows={1}
            spellCheck={false}
            autoCapitalize="off"
            autoCorrect="off"
            wrap={wraps ? "soft" : "off"}
            placeholder="Write some code…"
            onKeyDown={onKeyDown}
          />
        </div>
      </div>
    </div>
  );
}
