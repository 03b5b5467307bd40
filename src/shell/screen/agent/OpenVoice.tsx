/*
 * Mounts the recorder for meetings and prepares dictation, lets an offered call become a page, and
 * tells when the notes of a meeting are written.
 */
import { useDictationReadiness } from "../../../ai/voice/canDictate.ts";
import { MeetingRecorder } from "../../../ai/voice/MeetingRecorder.tsx";
import { useCallOffer } from "../../../ai/voice/useCallOffer.ts";
import { useScreen } from "../screenContext.ts";

/** Dictation, and meetings that are recorded on whatever page people are. */
export function OpenVoice() {
  const { actions, selectedId, showToast } = useScreen();
  useDictationReadiness();
  useCallOffer((title) => actions.createPage(null, title));
  const onWritten = (pageId: string) => {
    // Someone already on the page has the notes in front of them and needs no toast.
    if (pageId === selectedId()) return;
    const open = { label: "Open", run: () => actions.setSelectedPage(pageId) };
    showToast("The notes of your meeting are written", "success", open);
  };
  return <MeetingRecorder onWritten={onWritten} />;
}
