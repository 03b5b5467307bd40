import type { TeamRecord } from "../../api/contract/records.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { meetingRecordingFlag } from "../../cloud/voice/meetingStart.ts";
import { confirmServerReads } from "../../cloud/voice/serverReads.ts";
import { hostedVoiceTeam, readVoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { Refusal } from "../../model/changeGate.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import type { MeetingPlace } from "../../seams/slots.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { captureMeetingAudio } from "./captureSound.ts";
import { MeetingWatch } from "./meetingWatch.ts";
import { spokenLanguage } from "./ownKeyVoice.ts";
import { putMeetingNotes, type SpeakerTurn } from "./putMeetingNotes.ts";
import { SpeechRecording } from "./speechRecording.ts";

/** The open workspace. */
export interface MeetingHost {
  store: WorkspaceStore;
  account: AccountContextValue;
  workspaceId: string;
  /** The notes of a meeting stand on this page now. */
  onWritten(pageId: string): void;
}

/** A meeting that is being recorded or written out. */
export interface Meeting {
  recording: SpeechRecording;
  userId: string;
  workspaceId: string;
  workspaceName: string;
  place: MeetingPlace;
  /** What was said, while another workspace is open than that in which it belongs. */
  turns: readonly SpeakerTurn[] | null;
}

/** Words of a whole hour need no more; speech services hear no difference. */
const bitsPerSecond = 32_000;

const userIdOf = ({ account }: MeetingHost) => account.user?.id ?? "";

/**
 * The recording of a meeting. It belongs to no page and no workspace screen: people look things up while they talk,
 * and an hour of talk must not be lost over that.
 */
class MeetingDesk {
  #host: MeetingHost | null = null;
  #meeting: Meeting | null = null;
  #unfollowCalls: Unsubscribe | undefined;
  readonly #listeners = new Set<() => void>();

  get meeting(): Meeting | null {
    return this.#meeting;
  }

  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #set(meeting: Meeting | null): void {
    this.#meeting = meeting;
    meetingRecordingFlag.current = meeting !== null;
    for (const listener of [...this.#listeners]) listener();
  }

  /** Tells which workspace is open now; notes that waited for it go there. */
  setHost(host: MeetingHost): void {
    this.#host = host;
    if (this.#meeting && this.#meeting.userId !== userIdOf(host)) this.end();
    this.#deliver();
  }

  /** Begins to record. The words will go to the place, wherever the person is by then. */
  begin(place: MeetingPlace): void {
    const host = this.#host;
    if (!host) return;
    if (this.#meeting) {
      host.account.notify("A meeting is being recorded already.", "error");
      return;
    }
    const team = hostedVoiceTeam(host.account);
    const recording = this.#createRecording(team);
    const { workspaceId, store } = host;
    const workspaceName = store.workspace?.name ?? "";
    this.#set({ recording, userId: userIdOf(host), workspaceId, workspaceName, place, turns: null });
    window.addEventListener("beforeunload", askBeforeLeaving);
    void recording.start();
  }

  #createRecording(team: TeamRecord | null): SpeechRecording {
    const watch = new MeetingWatch(Date.now());
    const show = () => recording.set({ countdown: watch.countdown(Date.now()) });
    this.#keepGoing = () => {
      watch.keep(Date.now());
      show();
    };
    this.#unfollowCalls = desktop()?.meetings?.onState(({ active }) => {
      if (recording.state.stage !== "recording") return;
      watch.followCall(active, Date.now());
      show();
    });
    const recording = new SpeechRecording({
      findObstacle: async () =>
        team
          ? undefined
          : "Meeting notes are written out by Ruvel Voice, which needs a workspace in the cloud of a server that offers it.",
      open: captureMeetingAudio,
      bitsPerSecond,
      onTick: ({ level }) => {
        // Nobody is recorded who has signed out.
        if (!this.#host?.account.api.token) return this.end();
        watch.hear(level(), Date.now());
        show();
        const countdown = watch.countdown(Date.now());
        if (countdown?.left !== 0) return;
        const reason =
          countdown.reason === "ended"
            ? "The call ended, so Ruvel stopped recording the meeting."
            : "The meeting was quiet for a while, so Ruvel stopped recording.";
        this.#host?.account.notify(reason);
        recording.finish();
      },
      writeOut: async (audio, seconds, isWanted) => {
        if (!team || !this.#host) return;
        if (!confirmServerReads(team, "voice"))
          throw new Error(
            "Meeting transcripts run on Ruvel Voice, so they need your OK in an encrypted workspace.",
          );
        const language = spokenLanguage(await readVoiceSettings());
        const { api } = this.#host.account;
        const { turns } = await api.transcribeMeeting(team.id, audio, seconds, language);
        if (!isWanted() || !this.#meeting) return;
        if (turns.length === 0) throw new Error("No speech was heard in that recording.");
        this.#set({ ...this.#meeting, turns });
        this.#deliver();
      },
    });
    return recording;
  }

  #keepGoing = (): void => {};
  /** The person is still in the meeting. */
  keepRecording = (): void => this.#keepGoing();

  #deliver(): void {
    const [meeting, host] = [this.#meeting, this.#host];
    if (!meeting?.turns || !host) return;
    const { turns, place } = meeting;
    if (host.workspaceId !== meeting.workspaceId) return;
    // The page may have been locked meanwhile.
    const answer = host.store.update((workspace) => putMeetingNotes(workspace, place, turns), {
      by: "earlier",
    });
    if (answer === undefined) return;
    if (answer instanceof Refusal) {
      meeting.recording.set({ stage: "error", error: answer.message });
      return;
    }
    this.end();
    host.onWritten(answer);
  }

  /** Forgets the meeting, with whatever was not written out. */
  end = (): void => {
    this.#unfollowCalls?.();
    this.#meeting?.recording.close();
    window.removeEventListener("beforeunload", askBeforeLeaving);
    this.#set(null);
  };
}

const askBeforeLeaving = (event: BeforeUnloadEvent): void => event.preventDefault();

export const meetingDesk = new MeetingDesk();
