/*
 * Draws the body of a page's menu: switches for its style and locks, then actions, then word count
 * and last edit. It keeps no state of its own. Values come in through the props, and every press
 * goes out through a callback, with changed settings sent as small patches by onChange. Plain
 * entries close the menu before they run, while switches leave it open, apart from the password
 * lock. An action whose optional callback is not given is left out.
 */
import {
  ALargeSmall,
  ClipboardCopy,
  Copy,
  FileDown,
  FolderInput,
  Globe,
  History,
  LayoutTemplate,
  Link,
  Lock,
  LockKeyhole,
  MessageSquare,
  MoveHorizontal,
  Printer,
  Share2,
  Sprout,
  Star,
  TableOfContents,
  Trash2,
} from "lucide-react";
import { use } from "react";
import { pageLink } from "../../api/pageLinks.ts";
import { AccountContext } from "../../cloud/account/accountContext.ts";
import type { Page, Time } from "../../model/records.ts";
import { copyText } from "../../platform/clipboard.ts";
import type { IconComponent } from "../../ui/Button.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { editedAgo } from "./editedAgo.ts";
import "./pageMenu.css";

/**
 * A patch has this type too, so a switch can send just the one field it changes.
 */
type MenuSettings = Pick<Page, "smallText" | "fullWidth" | "outline" | "locked" | "passwordLocked">;

export interface PageMenuProps {
  /** The page or row. */
  settings: MenuSettings;
  /**
   * The state that the switch shows and inverts. The field of the same name in the settings is not
   * read here, so a caller has to work out the effective width itself.
   */
  fullWidth: boolean;
  favorite: boolean;
  wordCount: number;
  updatedAt?: Time;
  onChange(patch: MenuSettings): void;
  onClose(): void;
  onComments(): void;
  onToggleFavorite(): void;
  /**
   * Without it the password switch is not drawn, even where the settings say that the page is
   * locked with one.
   */
  onTogglePasswordLock?(): void;
  /** The page's text for "Copy page contents". */
  pageText(): string;
  onEnterZen?(): void;
  onDuplicate(): void;
  onSaveAsTemplate?(): void;
  onMove?(): void;
  onOpenHistory?(): void;
  onExportMarkdown?(): void;
  onShareLink?(): void;
  onPublish?(): void;
  onPrint?(): void;
  onDelete(): void;
  deleteLabel?: string;
  /** Offers "Copy link" for this page. */
  pageId?: string;
  /** What "Copy link" copies, where it is not the page's place in the open workspace. */
  link?: string;
}

function MenuSwitch(props: { icon: IconComponent; label: string; on: boolean; onToggle(): void }) {
  const { icon: Icon, label, on, onToggle } = props;
  return (
    <button type="button" role="menuitemcheckbox" aria-checked={on} className="menu-item" onClick={onToggle}>
      <Icon size={16} />
      <span className="menu-item-label">{label}</span>
      <span className="switch small-switch" aria-hidden="true" />
    </button>
  );
}

/** What can be done with a page, or with a row opened as one. */
export function PageMenu(props: PageMenuProps) {
  const { settings, onChange, onClose, pageId, updatedAt, onTogglePasswordLock } = props;
  const account = use(AccountContext);
  // An outline that was never set counts as shown: undefined gives true, so the first press sends
  // outline: false.
  const showsOutline = settings.outline !== false;

  const copyLink = async (id: string) => {
    // The message depends on the result of copying, so a failed copy stays silent. Without an
    // account the link is built with an empty workspace id, and nobody is notified.
    if (await copyText(props.link ?? pageLink(id, account?.activeId ?? ""))) account?.notify("Link copied");
  };
  // Gives a menu item, or undefined when there is nothing to run, which React draws as nothing.
  // That is how optional actions drop out without a condition at each of them.
  const entry = (
    icon: IconComponent,
    label: string,
    run: (() => unknown) | undefined,
    more: { isDangerous?: boolean; shortcut?: string } = {},
  ) =>
    run && (
      <MenuItem
        icon={icon}
        label={label}
        {...more}
        onSelect={() => {
          // Closing comes first, so whatever the action opens or focuses comes after the request
          // to close. A promise from the action is not awaited.
          onClose();
          run();
        }}
      />
    );

  return (
    <>
      {entry(MessageSquare, "Comments", props.onComments, { shortcut: "comments" })}
      <MenuSwitch icon={Star} label="Favorite" on={props.favorite} onToggle={props.onToggleFavorite} />
      <MenuDivider />
      <MenuCaption>Style</MenuCaption>
      <MenuSwitch
        icon={ALargeSmall}
        label="Small text"
        on={settings.smallText === true}
        onToggle={() => onChange({ smallText: !settings.smallText })}
      />
      <MenuSwitch
        icon={MoveHorizontal}
        label="Full width"
        on={props.fullWidth}
        onToggle={() => onChange({ fullWidth: !props.fullWidth })}
      />
      <MenuSwitch
        icon={TableOfContents}
        label="Table of contents"
        on={showsOutline}
        onToggle={() => onChange({ outline: !showsOutline })}
      />
      <MenuSwitch
        icon={Lock}
        label="Lock page"
        on={settings.locked === true}
        onToggle={() => onChange({ locked: !settings.locked })}
      />
      {onTogglePasswordLock && (
        <MenuSwitch
          icon={LockKeyhole}
          label="Password lock"
          on={settings.passwordLocked === true}
          onToggle={() => {
            // Unlike the other switches this one closes the menu, in the same order as the plain
            // entries.
            onClose();
            onTogglePasswordLock();
          }}
        />
      )}
      <MenuDivider />
      {entry(Link, "Copy link", pageId ? () => copyLink(pageId) : undefined)}
      {entry(ClipboardCopy, "Copy page contents", () => copyText(props.pageText()))}
      {entry(Sprout, "Enter Zen", props.onEnterZen, { shortcut: "zen" })}
      {entry(Copy, "Duplicate", props.onDuplicate)}
      {entry(LayoutTemplate, "Save as template", props.onSaveAsTemplate)}
      {entry(FolderInput, "Move to…", props.onMove)}
      {entry(History, "Version history", props.onOpenHistory)}
      {entry(FileDown, "Export as Markdown", props.onExportMarkdown)}
      {entry(Share2, "Share", props.onShareLink)}
      {entry(Globe, "Publish to web", props.onPublish)}
      {entry(Printer, "Print or save as PDF", props.onPrint)}
      <MenuDivider />
      {entry(Trash2, props.deleteLabel ?? "Move to Trash", props.onDelete, { isDangerous: true })}
      <MenuDivider />
      <p className="page-menu-facts">
        <span>{`Word count: ${props.wordCount.toLocaleString()}`}</span>
        {updatedAt !== undefined && <span>{editedAgo(updatedAt)}</span>}
      </p>
    </>
  );
}
