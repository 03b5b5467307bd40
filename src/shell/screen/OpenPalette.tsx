/*
 * Gathers what can be done at this moment into a list of extra actions and hands it to the command
 * palette with the standard ones. What is on offer depends on the page or row in view, on whether
 * its notes are unlocked, on the add-ons' views and on whether this is a phone. The list is
 * rebuilt on each render, in the order of the pushes. Several actions work by replacing the
 * overlay, so closing the palette must not clear what they put there.
 */
import { FileDown, History, Keyboard, Printer, Sprout } from "lucide-react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { localize } from "../../i18n/localize.ts";
import { rowAsPage } from "../../model/blocks/databases.ts";
import { pageIn } from "../../model/pageMap.ts";
import { CommandPalette } from "../../pages/palette/CommandPalette.tsx";
import type { ExtraAction } from "../../pages/palette/quickActions.tsx";
import { phone } from "../../platform/shell.ts";
import { useWorkspace, useWorkspaceStatus } from "../../store/workspace/useWorkspace.ts";
import { shortcutHint, shortcutText } from "../../ui/shortcuts/shortcutText.ts";
import { openSearchHit } from "./actions/openSearchHit.ts";
import { addReadyMade } from "./actions/readyMadeActions.ts";
import { isPageShown } from "./places/shownPage.ts";
import { rowOn } from "./rowOn.ts";
import { useScreen, useScreenState, useSelectedPageId } from "./screenContext.ts";
import { useHistoryScope } from "./useHistoryScope.ts";
import { useMarkdownExport } from "./useMarkdownExport.ts";

/** The palette with the actions of the open workspace. */
export function OpenPalette() {
  const screen = useScreen();
  const { actions, memory, store } = screen;
  const { openDialog } = useAccount();
  const { canUndo, canRedo } = useWorkspaceStatus(store);
  const workspace = useWorkspace((current) => current);
  const pageId = useSelectedPageId();
  const notesUnlocked = useScreenState((state) => state.notesUnlocked);
  const isZen = useScreenState((state) => state.zen.isOn);
  const addonViews = useScreenState((state) => state.addonViews);
  const shownRow = useScreenState((state) => state.shownRow);
  const page = pageIn(workspace, pageId);
  // People mean what they see: a row in place of its page.
  const place = page && shownRow?.isWhole && rowOn(page, shownRow) ? shownRow : undefined;
  // A row carries its own password flag, so it is checked apart from the page. It counts just
  // while notes are locked and the row fills the view.
  const isLocked = page && place && !notesUnlocked && rowOn(page, place)?.passwordLocked;
  // Gates the block below: while the content is hidden, Zen, history, export and print are not
  // offered, as they would act on or reveal something the person cannot see.
  const isShown = !isLocked && isPageShown(workspace.pages, pageId, notesUnlocked);
  const exportMarkdown = useMarkdownExport();
  const historyScope = useHistoryScope();
  const extraActions: ExtraAction[] = [];
  if (isShown) {
    extraActions.push({
      key: "zen",
      icon: Sprout,
      title: isZen ? "Leave Zen" : "Enter Zen",
      subtitle: isZen ? "Back to everything around the page" : "Only you and the words",
      keywords: "zen focus mode write distraction free full screen",
      trailing: shortcutHint("zen"),
      run: actions.toggleZen,
    });
    // Without a scope OpenHistory renders nothing, so the action would lead to an empty overlay.
    if (historyScope) {
      extraActions.push({
        key: "history",
        icon: History,
        title: "Version history",
        subtitle: "Look back, and bring an earlier version back",
        keywords: "history versions restore previous backup",
        // With no row in view, place is undefined and the history is that of the whole page.
        run: () => memory.set({ overlay: { kind: "history", row: place } }),
      });
    }
    extraActions.push({
      key: "export-md",
      icon: FileDown,
      title: "Export page as Markdown",
      subtitle: "A text file of this page",
      keywords: "export markdown md download file",
      // A row in view is exported as a page of its own. In other cases, also when rowAsPage gives
      // null, undefined is passed and the export hook settles which page is meant.
      run: () =>
        exportMarkdown((page && place && rowAsPage(page, place.databaseId, place.rowId)) ?? undefined),
    });
    extraActions.push({
      key: "print",
      icon: Printer,
      title: "Print or save as PDF",
      subtitle: "This page on paper or in a file",
      keywords: "print pdf export",
      run: () => window.print(),
    });
  }
  // The prefix keeps an add-on's key apart from the built-in ones: a view with the key "print"
  // becomes "view:print". The title is localized before it is lowercased, while the search words
  // take it as the add-on wrote it. On phones no shortcut is shown.
  for (const { key, title, keys, keywords = "", iconUrl } of addonViews) {
    extraActions.push({
      key: `view:${key}`,
      ...(iconUrl && { iconUrl }),
      title: `Open ${localize(title).toLowerCase()}`,
      keywords: `${title} ${keywords}`.toLowerCase(),
      trailing: keys && !phone() ? shortcutText(keys) : undefined,
      run: () => actions.openPlace({ kind: "view", key }),
    });
  }
  // Left out on phones, like the add-ons' key hints above.
  if (!phone()) {
    extraActions.push({
      key: "shortcuts",
      icon: Keyboard,
      title: "Keyboard shortcuts",
      subtitle: "Every key and what it does",
      keywords: "keys help hotkeys cheat sheet",
      trailing: shortcutHint("shortcuts"),
      // Puts the shortcuts overlay where the palette's was. onClose then finds a kind other than
      // "palette" and leaves it alone.
      run: () => memory.set({ overlay: { kind: "shortcuts" } }),
    });
  }
  // Undo and redo get their enabled state from the store's status, whereas the settings open
  // through the account's dialog and not through this screen's overlay.
  return (
    <CommandPalette
      open
      workspace={workspace}
      onClose={() => {
        // The action just run may have put something else in its place.
        if (memory.state.overlay?.kind === "palette") actions.closeOverlay();
      }}
      onSelectPage={(pageId, place) => openSearchHit(screen, pageId, place)}
      onCreatePage={(kind) => (kind === "database" ? addReadyMade(screen, "database") : actions.createPage())}
      onToggleTheme={actions.cycleTheme}
      onOpenSettings={() => openDialog({ kind: "settings" })}
      onOpenDailyNote={() => actions.openDailyNote()}
      onUndo={actions.undo}
      onRedo={actions.redo}
      canUndo={canUndo}
      canRedo={canRedo}
      extraActions={extraActions}
    />
  );
}
