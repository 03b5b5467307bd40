/*
 * Shows a floating dialog at the context's anchor: a question field with offers below it, then the
 * answer in their place once the desk has a result. Whatever is chosen goes to desk.run, and
 * progress, errors and the answer come back through the desk's subscription. The only state kept
 * here is the text being typed. The context decides which mode a question runs in: "write" when
 * there is a target line, "custom" otherwise.
 */
import { PenLine, Search, Sparkles, X } from "lucide-react";
import { type FormEvent, useEffect, useState, useSyncExternalStore } from "react";
import { AgentFace } from "../../ui/brand/AgentFace.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { wasKeyPressedLast } from "../../ui/lastPress.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import { WritingError } from "./WritingError.tsx";
import { WritingResult } from "./WritingResult.tsx";
import type { WritingContext } from "./writingContext.ts";
import type { WritingDesk } from "./writingDesk.ts";
import { continuePageRequest } from "./writingPrompts.ts";
import "./writingHelp.css";

interface WritingPopoverProps {
  desk: WritingDesk;
  context: WritingContext;
  onOpenAgent(): void;
}

/** At the cursor: what to do, and then what came of it. */
export function WritingPopover({ desk, context, onOpenAgent }: WritingPopoverProps) {
  // React compares snapshots by identity, so desk.state has to stay the same object until
  // something in it changes. A new object at each read would render without end.
  const { isRunning, streamed, error, result } = useSyncExternalStore(desk.subscribe, () => desk.state);
  const [text, setText] = useState("");
  const { target, selected, range } = context;
  useEffect(() => {
    // The highlight paints the range without changing the page's elements. Where the browser has
    // no highlight registry, the dialog works without it.
    if (!range || !("highlights" in CSS)) return undefined;
    CSS.highlights.set("writing-help", new Highlight(range));
    // The registry belongs to the document and would keep the highlight after the dialog is gone.
    // A changed range also passes through here first, so the old one is removed before the new one
    // is set.
    return () => void CSS.highlights.delete("writing-help");
  }, [range]);

  // Handles closing that the menu asks for. After a key press it closes whatever is going on;
  // after a pointer press it closes only if nothing runs and no result waits. The Close button
  // calls desk.close directly and skips this check.
  const close = () => {
    // A press beside it is soon done, and an answer soon lost.
    if (wasKeyPressedLast() || !(isRunning || result)) desk.close();
  };
  // Without preventDefault the browser would send the form and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Blank text does nothing, and neither does Enter during a run, so one question can't start
    // twice.
    if (text.trim() && !isRunning) void desk.run(target ? "write" : "custom", text);
  };
  return (
    <FloatingMenu
      className="writing-help"
      role="dialog"
      label="Writing help"
      anchorBox={context.anchor}
      onClose={close}
    >
      {result ? (
        <WritingResult desk={desk} result={result} isReplacing={selected !== ""} />
      ) : (
        <>
          <form className="writing-ask" onSubmit={submit}>
            <AgentFace size={18} />
            <input
              data-autofocus
              dir="auto"
              aria-label="What Ruvel AI should write"
              placeholder={
                target
                  ? "Ask Ruvel AI to write anything…"
                  : selected
                    ? "What should I do with the selection?"
                    : "Ask for anything, or pick below…"
              }
              value={text}
              // It keeps the focus, and with it the keyboard of a phone.
              readOnly={isRunning || context.isSecret}
              onChange={(event) => setText(event.target.value)}
            />
            {isRunning && <Spinner size={15} />}
            <IconButton icon={X} label="Close" onClick={desk.close} />
          </form>
          {isRunning && streamed && (
            <p className="writing-draft" dir="auto" translate="no">
              {streamed}
            </p>
          )}
          {!isRunning && !context.isSecret && <Offers desk={desk} context={context} text={text.trim()} />}
        </>
      )}
      <WritingError error={error} onOpenAgent={onOpenAgent} />
    </FloatingMenu>
  );
}

/**
 * Counts the characters shown on the button only; desk.run gets the whole text.
 */
const longestSubject = 24;

/** What people ask for most. */
function Offers({ desk, context, text }: { desk: WritingDesk; context: WritingContext; text: string }) {
  // An empty line to write into has a single offer, which runs as an ordinary "write" with a
  // ready-made request. What was typed is not used for it; that goes through the form.
  const { target, selected } = context;
  if (target) {
    return (
      <div className="writing-offers">
        <MenuItem
          icon={PenLine}
          label="Continue writing"
          onSelect={() => void desk.run("write", continuePageRequest)}
        />
      </div>
    );
  }
  // With a selection the first offer improves it, without one it continues from the cursor.
  // Research is there in both cases, and its text may be empty: the label then says "Research
  // this".
  return (
    <div className="writing-offers">
      {selected ? (
        <MenuItem icon={Sparkles} label="Improve writing" onSelect={() => void desk.run("improve", "")} />
      ) : (
        <MenuItem icon={PenLine} label="Continue writing" onSelect={() => void desk.run("continue", "")} />
      )}
      <button
        type="button"
        className="menu-item"
        data-tip="Find facts about what you're writing (or what you type above)"
        onClick={() => void desk.run("research", text)}
      >
        <Search size={16} />
        {text ? (
          <span className="menu-item-label">
            <span>Research</span> <bdi translate="no">{`“${text.slice(0, longestSubject)}”`}</bdi>
          </span>
        ) : (
          <span className="menu-item-label">Research this</span>
        )}
      </button>
    </div>
  );
}
