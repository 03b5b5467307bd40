import type { TeamRecord } from "../../api/contract/records.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { createStarterWorkspace } from "../../model/starter/starterWorkspace.ts";
import { buildTeamWorkspace, saveTeamPrefs } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import type {
  CloudSource,
  CloudSync,
  CursorAnchor,
  DraftsFile,
  SyncEngine,
  WorkspaceSource,
} from "../syncContract.ts";
import { takeSeedWorkspace } from "./handOvers.ts";
import type { HomeHost, SaveResult, WorkspaceHome } from "./workspaceHome.ts";

const prefsDelayMs = 400;

/** The key by which a workspace's content is sealed; none for a readable one. */
const sealingKey = ({ team, key }: CloudSource): CryptoKey | null => (team.encrypted ? key : null);

/** A team workspace lives on the server. The device keeps unsent edits and the person's preferences. */
export class TeamHome implements WorkspaceHome {
  #source: CloudSource;
  readonly #host: HomeHost;
  readonly #engine: SyncEngine;
  readonly #drafts: DraftsFile;
  #prefsTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(source: CloudSource, files: () => TeamFileStore | null, sync: CloudSync, host: HomeHost) {
    this.#source = source;
    this.#host = host;
    const teamId = source.team.id;
    const key = sealingKey(source);
    this.#drafts = sync.openDrafts(teamId, key);
    this.#engine = sync.createEngine({
      api: source.api,
      teamId,
      files,
      key,
      host: {
        apply: host.applyRemote,
        onState: (syncState, syncDetail) => host.report({ syncState, syncDetail }),
        onPresence: (presence) => host.report({ presence }),
        onTeamChanged: () => this.#source.onTeamChanged(),
        onRemoved: () => this.#source.onRemoved(),
        saveDrafts: (drafts, leaving) => {
          this.#drafts
            .write(drafts, leaving)
            .catch((error) => console.error("Could not keep unsent edits", error));
        },
      },
    });
  }

  async load(): Promise<Workspace> {
    const { team } = this.#source;
    const loaded = await this.#engine.load();
    const drafts = await this.#drafts.read();
    if (drafts.length > 0) {
      this.#backUpDrafts(drafts);
      return buildTeamWorkspace(team, this.#engine.replay(loaded, drafts));
    }
    const isNew = loaded.empty && team.role === "owner";
    return buildTeamWorkspace(
      team,
      isNew ? (takeSeedWorkspace(team.id) ?? createStarterWorkspace()) : loaded,
    );
  }

  start(workspace: Workspace): void {
    this.#engine.setWritable(this.#source.team.canWrite);
    this.#engine.start(workspace);
  }

  changed(workspace: Workspace): void {
    this.#engine.schedulePush(workspace);
    clearTimeout(this.#prefsTimer);
    this.#prefsTimer = setTimeout(() => this.#savePrefs(), prefsDelayMs);
  }

  #savePrefs(): void {
    clearTimeout(this.#prefsTimer);
    this.#prefsTimer = undefined;
    const workspace = this.#host.current();
    if (workspace) saveTeamPrefs(this.#source.team.id, workspace);
  }

  #backUpDrafts(drafts: SyncDraft[]): void {
    this.#drafts.backUp(drafts).catch((error) => console.error("Could not back up unsent edits", error));
  }

  update(source: WorkspaceSource): boolean {
    if (source.kind !== "team" || sealingKey(source) !== sealingKey(this.#source)) return false;
    const before: TeamRecord = this.#source.team;
    this.#source = source;
    if (source.team === before) return true;
    if (source.team.canWrite && !before.canWrite) {
      const drafts = this.#engine.drafts();
      if (drafts.length > 0) this.#backUpDrafts(drafts);
    }
    this.#engine.setWritable(source.team.canWrite);
    return true;
  }

  async saveNow(): Promise<SaveResult> {
    await this.#engine.flush();
    return this.#engine.hasPending() ? "pending" : "saved";
  }

  leave(): boolean {
    this.#engine.saveDraftsNow(true);
    if (this.#prefsTimer) this.#savePrefs();
    return this.#source.team.canWrite && this.#engine.hasPending();
  }

  setPage(pageId: string | null): void {
    this.#engine.setPage(pageId);
  }
  sendCursor(anchor: CursorAnchor): void {
    this.#engine.sendCursor(anchor);
  }

  close(): void {
    if (this.#prefsTimer) this.#savePrefs();
    this.#engine.dispose();
    this.#drafts.close();
  }
}
