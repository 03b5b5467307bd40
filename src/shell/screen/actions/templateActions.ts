/*
 * Opens daily notes, makes and saves templates, and puts them to use for daily notes, database
 * rows and pages. Every change goes through store.update with an operation from the model, and an
 * action that makes or opens a page goes on only if a record comes back: then it navigates, places
 * the focus or shows a toast. The guards run before the update, because afterwards the copy would
 * already exist. isHiddenPage shows its toast itself, so callers simply stop.
 */
import { indexDatabases } from "../../../model/databaseIndex.ts";
import * as dailyNotes from "../../../model/operations/dailyNotes.ts";
import * as templates from "../../../model/operations/templates.ts";
import type { Page } from "../../../model/records.ts";
import { isPageShown } from "../places/shownPage.ts";
import type { Screen } from "../screenContext.ts";
import { focusOnPage, selectTitle } from "./focusOnPage.ts";
import type { NavigationActions } from "./navigationActions.ts";
import { titleOf } from "./titleOf.ts";

function focusFirstText(): void {
  focusOnPage(() => document.querySelector<HTMLElement>('.page-document [data-editable="true"]')?.focus());
}

/** True, with a word on why, when the content of a page may not be shown: then it is copied nowhere either. */
export function isHiddenPage({ memory, pages, showToast }: Screen, pageId: string): boolean {
  // An id without a page counts as not hidden, so no toast appears and the caller has to deal with
  // the missing page itself.
  const isHidden = pages()[pageId] !== undefined && !isPageShown(pages(), pageId, memory.state.notesUnlocked);
  if (isHidden) showToast("This page is locked with your notes password.", "error");
  return isHidden;
}

/** Daily notes, ready-made pages and the person's own templates. */
export function templateActions(screen: Screen, navigation: NavigationActions, owner: string | undefined) {
  const { store, selectedId, workspace, pages, showToast, guardReadOnly } = screen;
  const guardHidden = (pageId: string) => isHiddenPage(screen, pageId);

  return {
    openDailyNote: (day?: string) => {
      if (owner === undefined) {
        showToast("Daily notes are personal. Switch to your personal workspace to use them.", "error");
        return;
      }
      const note = store.update((current) => dailyNotes.openDailyNote(current, owner, day));
      if (!note) return;
      navigation.selectPage(note.id);
      if (note.isNew) focusFirstText();
    },

    chooseDailyTemplate: (choice: string) => {
      // “new” is a reserved choice that makes a template page and opens it; any other value is
      // handed to the operation as it is.
      if (choice !== "new") {
        store.update((current) => dailyNotes.chooseDailyTemplate(current, choice, selectedId()));
        return;
      }
      const template = store.update((current) => dailyNotes.createDailyTemplate(current, selectedId()));
      if (!template) return;
      navigation.setSelectedPage(template.id);
      showToast("New daily notes will start from this page. Edit it however you like.");
    },

    useForDaily: (templateId: string) => {
      const template = pages()[templateId];
      if (guardReadOnly() || !template) return;
      // Has to be read before the update, which may change the setting: with template “a” in use,
      // calling this for “a” takes the choice back, and calling it for “b” switches to “b”.
      const isChosen = workspace().settings.dailyTemplate === templateId;
      store.update((current) => dailyNotes.chooseDailyTemplate(current, isChosen ? "" : templateId, ""));
      showToast(
        isChosen
          ? "New daily notes will start blank"
          : `New daily notes will start from “${titleOf(template)}”`,
      );
    },

    createTemplate: () => {
      if (guardReadOnly()) return;
      const template = store.update(templates.createTemplate);
      if (!template) return;
      navigation.setSelectedPage(template.id);
      selectTitle();
    },

    // The default is worked out at each call, so without an argument the page selected at that
    // moment is saved.
    saveAsTemplate: (pageId = selectedId()) => {
      if (guardReadOnly() || guardHidden(pageId)) return;
      const template = store.update((current) => templates.saveAsTemplate(current, pageId));
      if (!template) return;
      showToast(`Saved “${titleOf(template)}” to Templates`, "success", {
        label: "Open",
        // The person stays on the page they saved from unless they press this.
        run: () => navigation.setSelectedPage(template.id),
      });
    },

    addSharedTemplate: (shared: Page) => {
      if (guardReadOnly()) return;
      const template = store.update((current) => templates.addSharedTemplate(current, shared));
      if (!template) return;
      navigation.setSelectedPage(template.id);
      showToast(`Added “${titleOf(template)}” to your templates`);
    },

    useForRows: (templateId: string, databaseId: string) => {
      const template = pages()[templateId];
      const database = indexDatabases(pages()).get(databaseId)?.block;
      // The order decides which message appears: read-only comes first, and the lock toast shows
      // only when both the template and the database exist.
      if (guardReadOnly() || !template || !database || guardHidden(templateId)) return;
      store.update((current) => templates.useTemplateForRows(current, templateId, databaseId));
      const name = database.title || "Untitled database";
      showToast(`New rows in “${name}” will start from “${titleOf(template)}”`);
    },

    applyTemplate: (templateId: string, targetId?: string) => {
      // Applying copies the template's content, so a locked template must be stopped here, before
      // the update.
      if (guardReadOnly() || guardHidden(templateId)) return;
      const page = store.update((current) => templates.applyTemplate(current, templateId, targetId));
      if (page) navigation.setSelectedPage(page.id);
    },
  };
}
export type TemplateActions = ReturnType<typeof templateActions>;
