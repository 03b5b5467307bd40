/*
 * Opens one workspace and keeps its store and screen for as long as the component is mounted. The
 * source gives the files, files and source give the store, and the store's status decides between
 * an error page, the launch screen and the layout inside its three contexts. Once loaded, the
 * screen's services start, and the code of lazy parts is fetched after a quiet moment or at the
 * first sign of work.
 */
import { useEffect, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../platform/openedWorkspace.ts";
import { desktop } from "../../platform/shell.ts";
import { FileStoreContext } from "../../store/files/fileStoreContext.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import {
  useWorkspaceStatus,
  useWorkspaceStore,
  WorkspaceStoreContext,
} from "../../store/workspace/useWorkspace.ts";
import { Button } from "../../ui/Button.tsx";
import { LogoMark } from "../../ui/brand/Logo.tsx";
import { fetchLazyParts } from "../../ui/lazyPart.tsx";
import { isPhoneLayout } from "../../ui/phoneLayout.ts";
import { LaunchScreen } from "../gate/LaunchScreen.tsx";
import { cloudSync } from "./cloudSync.ts";
import { createScreen } from "./createScreen.ts";
import { ScreenLayout } from "./ScreenLayout.tsx";
import { ScreenContext } from "./screenContext.ts";
import { ScreenMemory } from "./screenState.ts";
import { useSourceFiles } from "./useSourceFiles.ts";

/** The first page and its pictures come before everything that is not on screen yet ... */
const calmAfterOpening = 2000;
/** ... unless somebody begins to work: the next thing that they do may need more. */
const signsOfWork = ["pointerdown", "keydown"] as const;

/**
 * Returns its own cancellation, which the effect below uses as cleanup, so nothing is fetched for
 * a screen closed before the wait is over.
 */
function fetchWhenCalm(): () => void {
  const stop = () => {
    clearTimeout(timer);
    // The true has to match the one given to addEventListener; without it the capturing listeners
    // would stay.
    for (const type of signsOfWork) window.removeEventListener(type, begin, true);
  };
  const begin = () => {
    // Stopping first makes the fetch happen once: a key pressed after 500 ms also cancels the
    // timer due at 2000.
    stop();
    void fetchLazyParts();
  };
  const timer = setTimeout(begin, calmAfterOpening);
  for (const type of signsOfWork) window.addEventListener(type, begin, true);
  return stop;
}

interface WorkspaceScreenProps {
  source: WorkspaceSource;
  /** Given while the cloud copy of the personal workspace waits for its notes password. */
  onUnlockCloud?(): void;
}

/** Owns one open workspace, from loading to the last save. Another workspace gets another screen. */
export function WorkspaceScreen({ source, onUnlockCloud }: WorkspaceScreenProps) {
  const files = useSourceFiles(source);
  const store = useWorkspaceStore(source, files, cloudSync);
  const { loading, loadError, saveProblem } = useWorkspaceStatus(store);
  const { activeId, switchTo } = useAccount();
  // Made once, with the store, owner and activeId of the first drawing; later changes of these do
  // not reach it. That is why another source needs a new mount. The page comes from the "page"
  // parameter of the address, or is empty.
  const [screen] = useState(() => {
    const pageId = new URLSearchParams(window.location.search).get("page") ?? "";
    const memory = new ScreenMemory(pageId, !isPhoneLayout());
    const owner = source.kind === "local" ? source.owner : undefined;
    return createScreen(store, memory, { owner, workspaceId: activeId });
  });
  const isLoaded = !loading && !loadError && store.workspace !== null;
  // What start returns becomes the cleanup, run on unmounting or when the workspace no longer
  // counts as loaded.
  useEffect(() => (isLoaded ? screen.start() : undefined), [isLoaded, screen]);
  useEffect(() => (isLoaded ? fetchWhenCalm() : undefined), [isLoaded]);

  // After a failed load, a returning connection tries again without a click. The listener exists
  // only while there is an error.
  useEffect(() => {
    if (!loadError) return;
    window.addEventListener("online", store.retryLoad);
    return () => window.removeEventListener("online", store.retryLoad);
  }, [loadError, store]);

  if (loadError) {
    const name = source.kind === "team" ? source.team.name : "this workspace";
    const reveal = source.kind === "local" && desktop()?.revealWorkspace;
    return (
      <main className="launch-screen">
        <LogoMark />
        <h1>{`Could not open ${name}.`}</h1>
        <p>{loadError}</p>
        <div className="launch-buttons">
          {saveProblem === "outdated" ? (
            <Button variant="primary" onClick={() => window.location.reload()}>
              Reload
            </Button>
          ) : (
            <Button variant="primary" onClick={store.retryLoad}>
              Try again
            </Button>
          )}
          {reveal && <Button onClick={() => void reveal(source.owner)}>Show local storage</Button>}
          {activeId !== personalWorkspaceId && (
            <Button onClick={() => switchTo(personalWorkspaceId)}>Open my personal workspace</Button>
          )}
        </div>
      </main>
    );
  }
  // Comes after the error check, because a failed load is not loaded either and would otherwise
  // show the launch screen without end.
  if (!isLoaded) return <LaunchScreen />;
  return (
    <WorkspaceStoreContext value={store}>
      <FileStoreContext value={files}>
        <ScreenContext value={screen}>
          <ScreenLayout source={source} onUnlockCloud={onUnlockCloud} />
        </ScreenContext>
      </FileStoreContext>
    </WorkspaceStoreContext>
  );
}
