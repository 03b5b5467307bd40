import { slots } from "../seams/slots.ts";
import { canDictate } from "./voice/canDictate.ts";
import { meetingDesk } from "./voice/meetingDesk.ts";
import { transcribeRecording } from "./voice/transcribeRecording.ts";
import { VoiceRecorder } from "./voice/VoiceRecorder.tsx";

/**
 * Fills the slots that earlier rooms keep open for writing help and voice. Called once, when the code that answers has
 * come: were they filled at start-up, the first press would be lost.
 */
export function registerAi(): void {
  slots.writingHelp.fill(true);
  slots.voice.fill({
    canDictate,
    Recorder: VoiceRecorder,
    recordMeeting: (place) => meetingDesk.begin(place),
    transcribe: transcribeRecording,
  });
}
