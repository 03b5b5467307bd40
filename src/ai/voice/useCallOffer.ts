import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { meetingRecordingFlag, requestMeetingStart } from "../../cloud/voice/meetingStart.ts";
import { hostedVoiceTeam, readVoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { localize } from "../../i18n/localize.ts";
import { desktop } from "../../platform/shell.ts";
import { followEvent } from "../../platform/windowEvents.ts";

/** Whether the person wants to be offered notes of their calls. */
function useDetectsMeetings(): boolean {
  const [isOn, setOn] = useState(false);
  useEffect(() => {
    const read = () => void readVoiceSettings().then(({ detectMeetings }) => setOn(detectMeetings));
    read();
    return followEvent("norvi:voice-settings", read);
  }, []);
  return isOn;
}

/**
 * Offers to take notes when the desktop program notices a call: a press on the notification makes a page, and its
 * editor begins to record. `createPage` answers the id of the new page, which opens; it is empty when there is none.
 */
export function useCallOffer(createPage: (title: string) => string): void {
  const bridge = desktop();
  const hasVoice = hostedVoiceTeam(useAccount()) !== null;
  const isWanted = useDetectsMeetings() && hasVoice;
  /** The call that was offered last. */
  const call = useRef({ id: "", app: "" });

  const offer = useEffectEvent((since: number, app: string) => {
    if (meetingRecordingFlag.current) return;
    call.current = { id: `meeting:${since}`, app };
    void bridge?.notify?.({
      id: call.current.id,
      title: localize("{0} call started", app),
      body: localize("Click to take meeting notes with Ruvel."),
    });
  });
  const take = useEffectEvent((id: string) => {
    if (id !== call.current.id || meetingRecordingFlag.current) return;
    const date = new Date().toLocaleString(undefined, {
      day: "numeric",
      month: "short",
      hour: "numeric",
      minute: "2-digit",
    });
    const pageId = createPage(localize("{0} meeting, {1}", call.current.app, date));
    if (pageId) requestMeetingStart(pageId);
  });

  useEffect(() => {
    if (!bridge?.meetings) return undefined;
    bridge.meetings.watch(isWanted);
    if (!isWanted) return undefined;
    const ends = [
      bridge.meetings.onState(({ active, since, app }) => active && offer(since, app)),
      bridge.onNotificationClick?.((id) => take(id)),
    ];
    return () => {
      for (const end of ends) end?.();
    };
  }, [bridge, isWanted]);
}
