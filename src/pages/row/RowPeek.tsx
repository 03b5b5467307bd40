/*
 * Shows one opened row as a dialog beside the page, centered over it or covering it. `request`
 * says which row is open and how; a change of mode or a row opened from inside goes back through
 * `show` as a new request. An inner request carries the outer one in `within`, which makes a chain
 * that closing walks back one step at a time.
 */
import { LockKeyhole } from "lucide-react";
import { useId, useRef } from "react";
import { OwnText } from "../../database/cells/OwnText.tsx";
import { titleText } from "../../model/databaseIndex.ts";
import { RowOpenContext } from "../../seams/workspaceContexts.ts";
import { Button } from "../../ui/Button.tsx";

import { PanelResizer } from "../../ui/PanelResizer.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { RowBar } from "./RowBar.tsx";
import { RowDocument } from "./RowDocument.tsx";
import { useRowInPlace } from "./rowInPlace.ts";
import type { RowPeekProps } from "./rowPeekProps.ts";
import { useCloseOnEscape } from "./useCloseOnEscape.ts";
import { useRowFocus } from "./useRowFocus.ts";
import { useRowPage } from "./useRowPage.ts";
import "./rowPeek.css";

/** A row of a database as the page that it is: beside the page that holds it, over it or in its place. */
export function RowPeek(given: RowPeekProps) {
  const { request, database, row, view, show } = given;
  const { within } = request;
  // With "Call" opened from "Rent", closing shows "Rent" again, in the mode "Call" has now and not
  // the one "Rent" was left in. Without `within` the given `close` is used.
  const close = within ? () => show({ ...within, mode: request.mode }) : given.close;
  // Everything below must get this `close`, or the bar would skip the outer row. `closeNow` passes
  // through unchanged.
  const props = { ...given, close };
  const page = useRowPage(props);
  // A phone has room for one page.
  const mode = usePhoneLayout() ? "full" : request.mode;
  // A password lock hides the row only until the notes are unlocked.
  const isHidden = row.passwordLocked === true && !view.notesUnlocked;
  const peek = useRef<HTMLElement>(null);
  const nameId = useId();
  // A row that is leaving is still drawn, so both hooks are switched off for it and it no longer
  // answers to Escape or to going back. The second is on only while the row covers the page, which
  // includes phones.
  useCloseOnEscape(close, !request.leaving);
  useRowInPlace(close, mode === "full" && !request.leaving);
  useRowFocus(peek, request, mode);

  return (
    <>
      {mode === "center" && (
        <div
          className="row-peek-scrim"
          role="presentation"
          data-leaving={request.leaving || undefined}
          onClick={close}
        />
      )}
      <section
        ref={peek}
        role="dialog"
        aria-modal={mode === "center" || undefined}
        aria-labelledby={nameId}
        tabIndex={-1}
        className={`row-peek row-peek-${mode}${mode === "full" ? " maximized" : ""}`}
        data-live-row={row.id}
        data-leaving={request.leaving || undefined}
        inert={request.leaving}
      >
        <span id={nameId} hidden>
          <OwnText text={titleText(database, row)} />
        </span>
        {mode === "side" && (
          <PanelResizer variable="--peek-user-width" min={360} max={1200} label="Resize side peek" />
        )}
        <RowBar
          {...props}
          page={page}
          mode={mode}
          isHidden={isHidden}
          onSetMode={(next) => show({ ...request, mode: next })}
        />
        {isHidden ? (
          <div className="empty-screen">
            <LockKeyhole size={28} />
            <h1>
              <OwnText text={titleText(database, row)} />
            </h1>
            <p>This page is locked with your notes password.</p>
            {view.onUnlockNotes && (
              <Button variant="primary" onClick={view.onUnlockNotes}>
                Unlock
              </Button>
            )}
          </div>
        ) : (
          // A database on this page opens its rows here, too.
          <RowOpenContext value={(inner) => show({ ...inner, mode: request.mode, within: request })}>
            <RowDocument key={row.id} {...props} page={page} />
          </RowOpenContext>
        )}
      </section>
    </>
  );
}
