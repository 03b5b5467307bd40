/*
 * Checks that an answer reports itself gone once its page is in the trash, using a small object in
 * place of the workspace store.
 */
import { expect, test } from "vitest";
import { moveToTrash } from "../../model/operations/trash.ts";
import type { TextBlock, Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { AnswerInPage } from "./answerInPage.ts";

test("an answer is gone with its page", () => {
  const line = paragraph("line", "") as TextBlock;
  const store = {
    workspace: workspace([page("letter", [line]), page("other")]),
    // Applies the change at once and ignores the history options. There is no latestEdit here, so
    // the answer never remembers an edit, and isGone depends on the page lookup alone.
    update(change: (now: Workspace) => readonly [Workspace, unknown]) {
      const [next, result] = change(store.workspace);
      store.workspace = next;
      return result;
    },
  };
  const answer = new AnswerInPage(store as unknown as WorkspaceStore, { pageId: "letter", original: line });
  expect([answer.write("Dear"), answer.isGone]).toEqual([true, false]);
  store.workspace = moveToTrash(store.workspace, "letter");
  expect(answer.isGone).toBe(true);
});
