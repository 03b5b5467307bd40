import type { AddonBlock, Block, Page, Workspace } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { newSpaceData, type StudySpaceData } from "./spaceData.ts";
import { type StudySpaceRef, studySpaces } from "./studySpaces.ts";

/** Small study spaces for tests. */
export const spaceBlock = (data: Partial<StudySpaceData> = {}, id = "space"): AddonBlock => ({
  id,
  type: "addon",
  addon: "study",
  kind: "space",
  schemaVersion: 1,
  data: { ...newSpaceData("course"), ...data },
  text: "Study space",
});

/** A space with one note; the texts are its paragraphs, with the ids "b0", "b1" and so on. */
export function studyPages(
  data: Partial<StudySpaceData>,
  texts: readonly (string | Block)[],
  rest: Partial<Page> = {},
): { notes: Workspace; space: StudySpaceRef } {
  const blocks = texts.map((text, at) => (typeof text === "string" ? paragraph(`b${at}`, text) : text));
  const notes = workspace([
    page("Course", [spaceBlock(data)]),
    page("Note", blocks, { parentId: "Course", ...rest }),
  ]);
  return { notes, space: studySpaces(notes)[0] as StudySpaceRef };
}
