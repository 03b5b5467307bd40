import { ChevronDown, Lock, LockKeyhole, Star } from "lucide-react";
import type { ReactNode, RefObject } from "react";
import type { PageComment } from "../../model/records.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { CommentsPanel } from "../comments/CommentsPanel.tsx";
import { Breadcrumbs, type BreadcrumbsProps } from "./Breadcrumbs.tsx";
import "./pageToolbar.css";

export interface PageToolbarProps extends BreadcrumbsProps {
  pageId: string;
  comments?: PageComment[];
  onComments(comments: PageComment[]): void;
  /** Each new number opens the comments. */
  commentsRequest: number;
  canComment: boolean;
  /** Off while an open row answers the shortcut. */
  hasCommentsShortcut: boolean;
  /** A row stands in place of the page. It has a menu and comments of its own. */
  isCovered: boolean;
  readOnly: boolean;
  isLocked: boolean;
  onUnlock(): void;
  /** The page needs the notes password and is open now. */
  canLockNow: boolean;
  onLockNow(): void;
  isFavorite: boolean;
  onToggleFavorite(): void;
  pageButtonRef: RefObject<HTMLButtonElement | null>;
  isMenuOpen: boolean;
  onToggleMenu(): void;
  /** The open page menu. */
  children?: ReactNode;
}

/**
 * The page's part of the title bar. It is given nothing that changes with the text, so that writing does
 * not draw it.
 */
export function PageToolbar(props: PageToolbarProps) {
  const { readOnly, isCovered, isLocked } = props;
  return (
    <div className="page-toolbar">
      <Breadcrumbs
        crumbs={props.crumbs}
        onSelectPage={props.onSelectPage}
        onMoveBlockToPage={props.onMoveBlockToPage}
      />
      <div className="page-toolbar-end">
        {isLocked && !readOnly && !isCovered && (
          <button
            type="button"
            className="lock-badge"
            data-tip="This page is locked. Click to unlock."
            onClick={props.onUnlock}
          >
            <Lock size={13} aria-hidden="true" />
            <span>Locked</span>
          </button>
        )}
        {props.canLockNow && (
          <button
            type="button"
            className="lock-badge"
            data-tip="Hide password-locked pages again"
            onClick={props.onLockNow}
          >
            <LockKeyhole size={13} aria-hidden="true" />
            <span>Lock now</span>
          </button>
        )}
        {!isCovered && <PageActions {...props} />}
      </div>
    </div>
  );
}

function PageActions(props: PageToolbarProps) {
  const { readOnly, isFavorite, isMenuOpen, pageButtonRef } = props;
  return (
    <>
      <CommentsPanel
        subjectId={props.pageId}
        comments={props.comments}
        onChange={props.onComments}
        readOnly={readOnly && !props.canComment}
        anchorRef={readOnly ? undefined : pageButtonRef}
        openRequest={props.commentsRequest}
        shortcut={props.hasCommentsShortcut}
      />
      {readOnly ? (
        <IconButton
          icon={Star}
          label="Favorite"
          className={isFavorite ? "is-favorite" : undefined}
          aria-pressed={isFavorite}
          onClick={props.onToggleFavorite}
        />
      ) : (
        <button
          ref={pageButtonRef}
          type="button"
          className="page-button"
          aria-haspopup="menu"
          aria-expanded={isMenuOpen}
          onClick={props.onToggleMenu}
        >
          <span>Page</span>
          <ChevronDown size={15} aria-hidden="true" />
        </button>
      )}
      {props.children}
    </>
  );
}
