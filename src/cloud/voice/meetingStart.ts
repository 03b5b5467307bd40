import { sendEvent } from "../../platform/windowEvents.ts";

/** The page that was made for a detected call and waits for its recording to begin. */
let waitingPageId = "";

/** True while a meeting is being recorded: no other one is offered then. */
export const meetingRecordingFlag = { current: false };

/** Asks the editor of a page to start recording a meeting. */
export function requestMeetingStart(pageId: string): void {
  waitingPageId = pageId;
  sendEvent("norvi:start-meeting");
}

/** Whether the page is to start recording; the answer is yes once. */
export function takeMeetingStart(pageId: string): boolean {
  if (!pageId || pageId !== waitingPageId) return false;
  waitingPageId = "";
  return true;
}
