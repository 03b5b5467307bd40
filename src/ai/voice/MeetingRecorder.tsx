/*
 * Shows the meeting held by `meetingDesk`, and keeps the desk informed of the open store, account
 * and workspace. The desk owns the recording, so this component can go away and come back without
 * ending it. When the transcript has come while another workspace is open, a bar offers to switch
 * to the right one; otherwise the recorder's own bar is shown.
 */
import { useLayoutEffect, useSyncExternalStore } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { localize } from "../../i18n/localize.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { Button } from "../../ui/Button.tsx";
import { type Meeting, type MeetingHost, meetingDesk } from "./meetingDesk.ts";
import { RecorderBar } from "./RecorderBar.tsx";
import "../pageFoot.css";

/** A longer one is not thrown away by a slip of the finger. */
const shortMeeting = 60;

/** The recording of a meeting, on whatever page the person is meanwhile. */
export function MeetingRecorder({ onWritten }: Pick<MeetingHost, "onWritten">) {
  const account = useAccount();
  const store = useOpenStore();
  // Without a dependency list this runs after every render, so the desk has the newest account and
  // callback. The call also hands over waiting notes once their workspace is open, and ends a
  // meeting that belongs to another user.
  useLayoutEffect(() => meetingDesk.setHost({ store, account, workspaceId: account.activeId, onWritten }));
  const meeting = useSyncExternalStore(meetingDesk.subscribe, () => meetingDesk.meeting);
  if (!meeting) return null;
  return (
    <div className="page-foot meeting-recorder">
      {meeting.turns && meeting.workspaceId !== account.activeId ? (
        <WaitingNotes meeting={meeting} onOpen={() => account.switchTo(meeting.workspaceId)} />
      ) : (
        <OpenMeeting meeting={meeting} />
      )}
    </div>
  );
}

function WaitingNotes({ meeting, onOpen }: { meeting: Meeting; onOpen(): void }) {
  return (
    <div className="recorder-bar" role="status">
      <span className="recorder-label">
        <span>Your meeting notes are waiting in</span> <bdi translate="no">{meeting.workspaceName}</bdi>
      </span>
      <span className="recorder-actions">
        <Button variant="primary" onClick={onOpen}>
          Open
        </Button>
      </span>
    </div>
  );
}

function OpenMeeting({ meeting: { recording } }: { meeting: Meeting }) {
  const { seconds, countdown, hasSystemAudio } = useSyncExternalStore(
    recording.subscribe,
    () => recording.state,
  );
  const cancel = () => {
    // At 60 seconds the meeting is dropped without a question, at 61 the person is asked first. A
    // refusal leaves the recording running.
    const isLong = seconds > shortMeeting;
    if (!isLong || window.confirm(localize("Stop recording and discard this meeting?"))) meetingDesk.end();
  };
  return (
    <RecorderBar
      recording={recording}
      label={
        countdown ? (
          <>
            <b>{countdown.reason === "ended" ? "The call ended" : "Still in the meeting?"}</b>{" "}
            {/* Heard once is enough. */}
            <span aria-hidden="true">{`Stopping in ${countdown.left}s`}</span>
          </>
        ) : hasSystemAudio ? (
          "Recording meeting"
        ) : (
          "Recording meeting (microphone only)"
        )
      }
      doneTitle="Stop and add the transcript"
      cancelTitle="Cancel"
      onCancel={cancel}
    >
      {countdown && <Button onClick={meetingDesk.keepRecording}>Keep recording</Button>}
    </RecorderBar>
  );
}
