import { ChevronsRight, Ellipsis, Lock, Maximize2, PanelRight, X } from "lucide-react";
import { useRef, useState } from "react";
import { OwnText } from "../../database/cells/OwnText.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { CommentsPanel } from "../comments/CommentsPanel.tsx";
import { RowMenu } from "./RowMenu.tsx";
import type { OpenRow, RowPeekProps } from "./rowPeekProps.ts";
import type { RowPage } from "./useRowPage.ts";
import "../view/pageToolbar.css";

export interface RowBarProps extends RowPeekProps {
  page: RowPage;
  mode: OpenRow["mode"];
  isHidden: boolean;
  onSetMode(mode: OpenRow["mode"]): void;
}

/** The line above the page of a row: how it is shown, what it belongs to, and what can be done with it. */
export function RowBar(props: RowBarProps) {
  const { page, database, row, view, mode, isHidden, onSetMode, close } = props;
  const isPhone = usePhoneLayout();
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [commentsRequest, setCommentsRequest] = useState(0);
  const options = useRef<HTMLButtonElement>(null);
  const isFull = mode === "full";

  return (
    <header className="row-peek-bar">
      {mode === "side" && (
        <IconButton
          icon={ChevronsRight}
          className="points-along"
          label="Close"
          data-tip="Close (Esc)"
          onClick={close}
        />
      )}
      {!isPhone && (
        <IconButton
          icon={isFull ? PanelRight : Maximize2}
          size={15}
          label={isFull ? "Back to side peek" : "Open as full page"}
          onClick={() => onSetMode(isFull ? "side" : "full")}
        />
      )}
      <OwnText text={database.title} missing="Untitled database" className="row-peek-source" />
      {row.locked && !page.readOnly && (
        <button
          type="button"
          className="lock-badge"
          data-tip="This page is locked. Click to unlock."
          onClick={() => {
            page.patch({ locked: false });
            // The button that did it is gone.
            options.current?.focus();
          }}
        >
          <Lock size={13} aria-hidden="true" />
          <span>Locked</span>
        </button>
      )}
      {!isHidden && !page.isTemplate && (
        <CommentsPanel
          key={row.id}
          subjectId={row.id}
          comments={row.comments}
          onChange={(comments) => page.patch({ comments })}
          readOnly={page.readOnly && !view.canComment}
          // Without the menu that opens them, comments have a button of their own.
          anchorRef={page.readOnly && view.canComment ? undefined : options}
          openRequest={commentsRequest}
        />
      )}
      <IconButton
        ref={options}
        icon={Ellipsis}
        label="Page options"
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        onClick={() => setMenuOpen(!isMenuOpen)}
      />
      <IconButton icon={X} label="Close" onClick={close} />
      {isMenuOpen && (
        <RowMenu
          {...props}
          anchorRef={options}
          onComments={() => setCommentsRequest((count) => count + 1)}
          onCloseMenu={() => setMenuOpen(false)}
        />
      )}
    </header>
  );
}
