/*
 * Keeps a team workspace in step with the server through a sync engine that is created while
 * loading. The content comes from what this tab kept, from the server with stored drafts replayed
 * on it, or, where an owner finds it empty, from a seed or the starter pages. After load, start
 * hands the shown workspace to the engine; later edits go there through changed, while preferences
 * are written to the device after a pause.
 */
import type { TeamRecord } from "../../api/contract/records.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { isStorable } from "../../model/storable.ts";
import { desktop } from "../../platform/shell.ts";
import { buildTeamWorkspace, saveTeamPrefs } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import { merging } from "../merging.ts";
import { starter } from "../starter.ts";
import type {
  CloudSource,
  CloudSyncSource,
  CursorAnchor,
  DraftsFile,
  SyncEngine,
  WorkspaceSource,
} from "../syncContract.ts";
import { takeSeedWorkspace } from "./handOvers.ts";
import { keptTeams } from "./keptTeams.ts";
import type { HomeHost, SaveResult, WorkspaceHome } from "./workspaceHome.ts";

const prefsDelayMs = 400;

/** The key by which a workspace's content is sealed; none for a readable one. */
const sealingKey = ({ team, key }: CloudSource): CryptoKey | null => (team.encrypted ? key : null);

/** A team workspace lives on the server. The device keeps unsent edits and the person's preferences. */
export class TeamHome implements WorkspaceHome {
  #source: CloudSource;
  readonly #files: () => TeamFileStore | null;
  readonly #sync: CloudSyncSource;
  readonly #host: HomeHost;
  /** Present once the workspace is being loaded. */
  #engine: SyncEngine | undefined;
  #drafts: DraftsFile | undefined;
  /**
   * Read once, when the home is made. If somebody else is signed in by the time it closes,
   * keptTeams.keep sees two different people and keeps nothing.
   */
  readonly #person = keptTeams.person;
  #isClosed = false;
  #prefsTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(source: CloudSource, files: () => TeamFileStore | null, sync: CloudSyncSource, host: HomeHost) {
    this.#source = source;
    this.#files = files;
    this.#sync = sync;
    this.#host = host;
  }

  async #createEngine(): Promise<[SyncEngine, DraftsFile]> {
    const sync = await this.#sync.fetch();
    // close may have run while the sync code was fetched. It found no engine then, so one made now
    // would never be disposed of.
    if (this.#isClosed) throw new Error("The workspace was closed before it was open");
    const host = this.#host;
    const { api, team } = this.#source;
    const key = sealingKey(this.#source);
    const file = sync.openDrafts(team.id, key, this.#person);
    this.#drafts = file;
    this.#engine = sync.createEngine({
      api,
      teamId: team.id,
      files: this.#files,
      key,
      host: {
        apply: host.applyRemote,
        onState: (syncState, syncDetail) => host.report({ syncState, syncDetail }),
        onPresence: (presence) => host.report({ presence }),
        // The source is looked up at the time of the call, so after update the handlers of the
        // newest one run.
        onTeamChanged: () => this.#source.onTeamChanged(),
        onRemoved: () => this.#source.onRemoved(),
        saveDrafts: (drafts, leaving) =>
          file
            .write(drafts, leaving)
            .catch((error) => {
              // One that cannot be stored keeps no others from it. Looking through all of them takes long.
              const sound = drafts.filter(isStorable);
              // Nothing was filtered out, so the write failed for another reason. The error goes
              // on to be logged instead of the same drafts being tried again.
              if (sound.length === drafts.length) throw error;
              return file.write(sound, leaving);
            })
            .catch((error) => console.error("Could not keep unsent edits", error)),
      },
    });
    return [this.#engine, file];
  }

  async load(): Promise<Workspace> {
    const { team } = this.#source;
    const [engine, file] = await this.#createEngine();
    // Taking removes the entry even if it turns out to be of no use. It serves only when no unsent
    // edits are stored and the engine accepts its state; otherwise everything is loaded anew.
    const kept = keptTeams.take(team.id);
    if (kept && (await file.read()).length === 0 && engine.resume(kept.state, kept.workspace)) {
      return buildTeamWorkspace(team, kept.workspace);
    }
    const loaded = await engine.load();
    const drafts = await file.read();
    if (drafts.length > 0) {
      await merging.fetch();
      // The backup starts before the replay but is not waited for: if it fails, that is logged and
      // the workspace opens all the same.
      this.#backUpDrafts(drafts);
      return buildTeamWorkspace(team, engine.replay(loaded, drafts));
    }
    if (!loaded.empty || team.role !== "owner") return buildTeamWorkspace(team, loaded);
    const { createStarterWorkspace } = await starter.fetch();
    const seed = takeSeedWorkspace(team.id) ?? createStarterWorkspace({ isShared: !team.encrypted });
    return buildTeamWorkspace(team, seed);
  }

  start(workspace: Workspace): void {
    this.#engine?.setWritable(this.#source.team.canWrite);
    this.#engine?.start(workspace);
  }

  changed(workspace: Workspace): void {
    this.#engine?.schedulePush(workspace);
    clearTimeout(this.#prefsTimer);
    this.#prefsTimer = setTimeout(() => this.#savePrefs(), prefsDelayMs);
  }

  #savePrefs(): void {
    // The timer, leave and close all come here. With the handle cleared, a close right after leave
    // does not save a second time.
    clearTimeout(this.#prefsTimer);
    this.#prefsTimer = undefined;
    const workspace = this.#host.current();
    if (workspace) saveTeamPrefs(this.#source.team.id, workspace);
  }

  #backUpDrafts(drafts: SyncDraft[]): void {
    this.#drafts?.backUp(drafts).catch((error) => console.error("Could not back up unsent edits", error));
  }

  update(source: WorkspaceSource): boolean {
    // False refuses the source: the engine and the drafts file got their key when they were made
    // and are given no other. For two readable teams both keys are null, which passes.
    if (source.kind !== "team" || sealingKey(source) !== sealingKey(this.#source)) return false;
    const before: TeamRecord = this.#source.team;
    this.#source = source;
    if (source.team === before) return true;
    if (source.team.canWrite && !before.canWrite) {
      // What was drafted without the right to write is backed up before the engine learns that it
      // may write.
      const drafts = this.drafts();
      if (drafts.length > 0) this.#backUpDrafts(drafts);
    }
    this.#engine?.setWritable(source.team.canWrite);
    return true;
  }

  async saveNow(): Promise<SaveResult> {
    await this.#engine?.flush();
    return this.#engine?.hasPending() ? "pending" : "saved";
  }

  leave(): boolean {
    this.#engine?.saveDraftsNow(true);
    if (this.#prefsTimer) this.#savePrefs();
    // The desktop program has the drafts in safe hands when this returns.
    return !desktop() && this.#source.team.canWrite && this.#engine?.hasPending() === true;
  }

  drafts(): SyncDraft[] {
    return this.#engine?.drafts() ?? [];
  }

  setPage(pageId: string | null): void {
    this.#engine?.setPage(pageId);
  }
  sendCursor(anchor: CursorAnchor): void {
    this.#engine?.sendCursor(anchor);
  }

  /** Leaves the workspace to whoever comes back to it in this tab, if the server has everything. */
  #keep(): void {
    const [engine, workspace, { team }] = [this.#engine, this.#host.current(), this.#source];
    // What is sealed must not lie open once the notes are locked.
    if (!engine || !workspace || team.encrypted || engine.hasPending() || engine.drafts().length > 0) return;
    keptTeams.keep(this.#person, team.id, () => ({ workspace, state: engine.exportState() }));
  }

  close(): void {
    // Both steps need the current workspace, and #keep also asks the engine for pending edits and
    // its state, so they come before dispose.
    if (this.#prefsTimer) this.#savePrefs();
    this.#keep();
    this.#isClosed = true;
    this.#engine?.dispose();
    this.#drafts?.close();
  }
}
