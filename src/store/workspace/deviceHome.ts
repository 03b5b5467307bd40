import { NewerForm } from "../../api/contract/spokenForm.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { storablePart } from "../../model/storable.ts";
import { desktop } from "../../platform/shell.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { mergeSaved } from "../device/mergeSaved.ts";
import { openStoredWorkspace } from "../device/storedValues.ts";
import type { StoredWorkspace } from "../device/storedWorkspace.ts";
import { migrateWorkspace, setStarterFlag } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import { starter } from "../starter.ts";
import type { CloudSource, CloudSyncSource, WorkspaceSource } from "../syncContract.ts";
import type { CloudLink } from "./cloudLink.ts";
import { isDocumentChange, isPageTreeChange } from "./workspaceChanges.ts";
import type { HomeHost, SaveResult, WorkspaceHome } from "./workspaceHome.ts";

const documentDelayMs = 450;
const otherDelayMs = 2000;
/** Whoever writes without a pause loses no more than this by a power cut. */
const longestDelayMs = 3000;
/** After a slow save the next may wait so many times its length, and never longer than this. */
const restPerSave = 20;
const longestRestMs = 20_000;
const saveRetryMs = 5000;
const linkRetryMs = 15_000;

/** Only private notes with a copy in the cloud need it, and the notes are on the screen before. */
const links = lazyCode(() => import("./cloudLink.ts"), { isUrgent: true, texts: "none" });

/** The cloud copy to keep in step with: never without the key, so that nothing readable leaves the device. */
const usableCloud = (cloud: CloudSource | undefined) =>
  cloud?.team.encrypted && cloud.key ? cloud : undefined;

/** A workspace that lives on this device, perhaps with a copy in the cloud. */
export class DeviceHome implements WorkspaceHome {
  readonly #owner: string;
  #cloud: CloudSource | undefined;
  readonly #files: () => TeamFileStore | null;
  readonly #sync: CloudSyncSource;
  readonly #host: HomeHost;
  readonly #stored: StoredWorkspace;
  #link: CloudLink | null = null;
  #hasStarted = false;
  /** The starter pages, as long as nothing was stored before. */
  #starter: Workspace | null = null;
  /** Handed to a save last. */
  #handedOver: Workspace | null = null;
  /** Saved by another tab and taken unchanged. */
  #received: Workspace | null = null;
  #isOutdated = false;
  /** The last save failed where the next one, of a closing window, will most likely fail, too. */
  #isFailing = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** When the first change came that no save has taken up. */
  #unsavedSince: number | undefined;
  #saving: Promise<unknown> = Promise.resolve();

  constructor(
    { owner, cloud }: { owner: string; cloud?: CloudSource },
    files: () => TeamFileStore | null,
    sync: CloudSyncSource,
    host: HomeHost,
  ) {
    this.#owner = owner;
    this.#cloud = cloud;
    this.#files = files;
    this.#sync = sync;
    this.#host = host;
    this.#stored = openStoredWorkspace(
      owner,
      (incoming, base) => this.#receive(incoming, base),
      () => this.#giveWay(),
    );
  }

  async load(): Promise<Workspace> {
    const stored = migrateWorkspace(await this.#stored.load());
    if (stored) return stored;
    this.#starter = (await starter.fetch()).createStarterWorkspace();
    setStarterFlag(this.#owner, true);
    return this.#starter;
  }

  start(workspace: Workspace): void {
    this.#hasStarted = true;
    this.#handedOver = workspace;
    // Only a new or migrated workspace is not stored yet.
    if (!this.#stored.isStored(workspace)) this.#saveLater(otherDelayMs);
    this.#linkCloud();
  }

  #linkCloud(): void {
    if (!usableCloud(this.#cloud)) return;
    this.#host.report({ cloudActive: true, syncState: "connecting", syncDetail: undefined });
    links.fetch().then(
      ({ CloudLink }) => this.#openLink(CloudLink),
      () => {
        this.#host.report({ syncState: "offline" });
        setTimeout(() => {
          if (this.#hasStarted && !this.#isOutdated && !this.#link) this.#linkCloud();
        }, linkRetryMs);
      },
    );
  }

  /** Much may have changed while the code came. */
  #openLink(Link: typeof CloudLink): void {
    if (!this.#hasStarted || this.#link) return;
    const source = this.#isOutdated ? undefined : usableCloud(this.#cloud);
    if (!source) {
      this.#host.report({ cloudActive: false });
      return;
    }
    this.#link = new Link(source, {
      owner: this.#owner,
      files: this.#files,
      sync: this.#sync,
      host: this.#host,
      save: () => void this.#save(),
      leave: () => void this.leave(),
      catchUp: () => this.#stored.catchUp(),
    });
  }

  #receive(saved: Workspace, base: Workspace | null): Workspace {
    const incoming = migrateWorkspace(saved);
    const current = this.#host.current();
    if (!current || !this.#hasStarted) return incoming;
    const common = base ?? this.#starter;
    if (common === null || current !== common) {
      const before = base ?? { ...incoming, pages: {}, rootPageIds: [], trash: [] };
      this.#host.applyRemote((workspace) => mergeSaved(workspace, before, incoming));
    } else {
      this.#received = incoming;
      this.#host.applyRemote(() => incoming);
    }
    return this.#host.current() ?? incoming;
  }

  changed(workspace: Workspace): void {
    this.#link?.changed(workspace);
    if (workspace === this.#received) return;
    if (workspace.settings.showSaveStatus) this.#host.report({ saveState: "saving" });
    const last = this.#handedOver;
    const isUrgent = !last || isDocumentChange(last, workspace) || isPageTreeChange(last, workspace);
    this.#saveInPause(isUrgent ? documentDelayMs : otherDelayMs);
  }

  /** Once nothing more is changed for a while, but not too late where the changes never pause. */
  #saveInPause(delay: number): void {
    const now = performance.now();
    this.#unsavedSince ??= now;
    const rest = Math.min(longestRestMs, this.#stored.lastSaveTook * restPerSave);
    const latest = this.#unsavedSince + Math.max(longestDelayMs, rest);
    this.#saveLater(Math.max(0, Math.min(delay, latest - now)));
  }

  #saveLater(delay: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#save(), delay);
  }

  /** Saves run one after another; each takes the workspace as it is when its turn comes. */
  #save(): Promise<boolean> {
    const run = () => this.#saveOnce();
    const saving = this.#saving.then(run, run);
    this.#saving = saving;
    return saving;
  }

  async #saveOnce(): Promise<boolean> {
    clearTimeout(this.#timer);
    const current = this.#host.current();
    if (!current || !this.#hasStarted) return false;
    this.#unsavedSince = undefined;
    let workspace = current;
    let broken: readonly Page[] = [];
    try {
      const saveCloudState = this.#link?.prepareState();
      [workspace, broken] = storablePart(this.#handedOver, current);
      this.#handedOver = workspace;
      await this.#stored.save(workspace);
      // Beside an older page, the state of now would tell the next start that what others wrote in it was deleted here.
      if (broken.length === 0) await saveCloudState?.();
      this.#isFailing = false;
    } catch (error) {
      console.error("Could not save the notes on this device", error);
      // A browser keeps the last words elsewhere.
      this.#isFailing = desktop() !== undefined;
      if (error instanceof NewerForm) this.#giveWay();
      else if (this.#hasStarted) {
        const isFull = error instanceof Error && error.name === "QuotaExceededError";
        this.#host.report({ saveState: "error", saveProblem: isFull ? "full" : undefined });
        this.#saveLater(saveRetryMs);
      }
      return false;
    }
    const [unsavable] = broken;
    if (unsavable) this.#host.report({ saveState: "error", unsavedPage: unsavable.title || "Untitled" });
    else if (this.#stored.isStored(this.#host.current() ?? workspace)) {
      this.#host.report({ saveState: "saved", unsavedPage: undefined, saveProblem: undefined });
    }
    return !unsavable;
  }

  /**
   * A newer Ruvel keeps these notes now, on this device and in step with the cloud. This page writes no more over
   * them; what it still has to say it leaves for the next one.
   */
  #giveWay(): void {
    if (this.#isOutdated) return;
    this.#isOutdated = true;
    this.#link?.end();
    this.#link = null;
    this.#host.report({ saveState: "error", saveProblem: "outdated" });
  }

  update(source: WorkspaceSource): boolean {
    if (source.kind !== "local" || source.owner !== this.#owner) return false;
    this.#cloud = source.cloud;
    if (!this.#hasStarted || this.#isOutdated) return true;
    const next = usableCloud(source.cloud);
    const linked = this.#link?.source;
    if (next && linked && next.team.id === linked.team.id && next.key === linked.key) {
      this.#link?.update(next);
    } else if (next || linked) {
      this.#link?.end();
      this.#link = null;
      this.#linkCloud();
    }
    return true;
  }

  async saveNow(): Promise<SaveResult> {
    if (!(await this.#save())) return "failed";
    return !this.#link || (await this.#link.flush()) ? "saved" : "pending";
  }

  leave(): boolean {
    const current = this.#host.current();
    if (!current || !this.#hasStarted) return false;
    const fail = (error: unknown) => console.error("Could not save the notes while leaving", error);
    try {
      const [workspace, broken] = storablePart(this.#handedOver, current);
      this.#handedOver = workspace;
      const isUnsaved = !this.#stored.isStored(workspace);
      const mayKeepState = !this.#isOutdated && broken.length === 0;
      this.#stored
        .saveNow(workspace)
        .then(mayKeepState ? this.#link?.leave() : undefined)
        .catch(fail);
      return this.#isFailing && isUnsaved;
    } catch (error) {
      fail(error);
      return true;
    }
  }

  close(): void {
    this.leave();
    clearTimeout(this.#timer);
    this.#link?.end();
    this.#hasStarted = false;
    this.#stored.close();
  }
}
