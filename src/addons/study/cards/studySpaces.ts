import type { StudySpaceData } from "./spaceData.ts";

/** A study space as it was found on its page. */
export interface StudySpaceRef {
  pageId: string;
  /** The block that makes the page a space. */
  blockId: string;
  /** "Untitled" when the page has no title. */
  title: string;
  icon: string;
  data: StudySpaceData;
}
