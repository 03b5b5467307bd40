/*
 * Lays out the open workspace: rail, sidebar, title bar, banners, find bar, the current place, tab
 * dock and what floats above them. The layout itself reads little state; small wrapper components
 * subscribe to the screen, the workspace and the account and hand plain values and actions to the
 * parts they draw. Actions go back through the shared screen object, whose state then redraws the
 * wrappers that follow it. It therefore has to stand inside the contexts for the store, the files
 * and the screen. Many parts are loaded lazily, and most regions have an error boundary of their
 * own.
 */
import { type RefCallback, useEffect, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { hasServer } from "../../platform/serverAddress.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import { useSettledWorkspace } from "../../store/workspace/useSettledWorkspace.ts";
import {
  useOpenStore,
  useSettled,
  useWorkspace,
  useWorkspaceStatus,
} from "../../store/workspace/useWorkspace.ts";
import { useLayer } from "../../ui/layers.ts";
import { lazyCode, lazyPart } from "../../ui/lazyPart.tsx";
import { Notice, NoticeArea } from "../../ui/Notice.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { ErrorBoundary } from "../gate/ErrorBoundary.tsx";
import { Rail } from "../rail/Rail.tsx";
import { Sidebar } from "../sidebar/Sidebar.tsx";
import { TitleBar } from "../titleBar/TitleBar.tsx";
import { WorkspaceBanner } from "../titleBar/WorkspaceBanner.tsx";
import { useAddonServices } from "./addons/useAddonServices.ts";
import { CrashedPart } from "./CrashedPart.tsx";
import { faceOf, isInFront, kindOfPlace } from "./places/placeKinds.ts";
import { WindowTitle } from "./places/WindowTitle.ts";
import { useScreenServices } from "./requests/useScreenServices.ts";
import { ScreenOverlays } from "./ScreenOverlays.tsx";
import { saveStatus } from "./saveStatus.ts";
import { usePlace, useScreen, useScreenState, useSelectedPageId } from "./screenContext.ts";
import { canMoveInHistory } from "./tabs.ts";
import { transferTargets } from "./transferTargets.ts";
import { useDrawerFocus } from "./useDrawerFocus.ts";
import { useLook } from "./useLook.ts";
import { useRowTargets } from "./useRowTargets.ts";
import { useTransfer } from "./useTransfer.ts";
import "./screen.css";

/**
 * Lazy parts are declared once at module level, because a component type created during drawing
 * would be new each time and React would mount it afresh, losing its state.
 */
const FindInPage = lazyPart(() => import("../../pages/find/FindInPage.tsx").then((file) => file.FindInPage), {
  takesTyping: true,
});
const LiveCursors = lazyPart(() =>
  import("../../cloud/cursors/LiveCursors.tsx").then((file) => file.LiveCursors),
);

const TabDock = lazyPart(() => import("../titleBar/TabDock.tsx").then((file) => file.TabDock));
const RequiredAddonsBanner = lazyPart(
  () => import("../../addons/settings/RequiredAddonsBanner.tsx").then((file) => file.RequiredAddonsBanner),
  { isForLater: true },
);
const SharedWithMe = lazyPart(() => import("../sidebar/SharedWithMe.tsx").then((file) => file.SharedWithMe), {
  texts: "none",
});
/**
 * Plain code and not a component: OpenSidebar fetches it when somebody shares a template, and
 * calls it with the screen, account and files of that moment.
 */
const templateSharing = lazyCode(() => import("../templates/shareTemplate.ts"));
const NotificationPlace = lazyPart(
  () => import("./requests/NotificationPlace.tsx").then((file) => file.NotificationPlace),
  { isForLater: true },
);

/**
 * The imported module does not export the component directly. Calling bringAgent() once the import
 * has arrived gives what is drawn.
 */
const AgentParts = lazyPart(() => import("./agent/bringAgent.ts").then((file) => file.bringAgent()), {
  isForLater: true,
});
const ArrivingPages = lazyPart(
  () => import("../../exchange/transfers/ArrivingPages.tsx").then((file) => file.ArrivingPages),
  { isForLater: true },
);

interface ScreenLayoutProps {
  source: WorkspaceSource;
  /**
   * Its presence carries meaning too: Banners takes it as a sign that a cloud copy exists, even
   * while cloudActive is false. Pass undefined, not an empty function, when there is nothing to
   * unlock.
   */
  onUnlockCloud?(): void;
}

/** The panels around the page. Each follows only what it shows, so that typing draws none of them. */
export function ScreenLayout({ source, onUnlockCloud }: ScreenLayoutProps) {
  const isPhone = usePhoneLayout();
  const { actions, showToast } = useScreen();
  const place = usePlace();
  // The kind of place supplies the component, so a new kind needs no branch here. The capital
  // letter matters, since JSX would read a lower-case name as an HTML tag.
  const Place = kindOfPlace(place).Screen;
  const isPanelOpen = usePanel(isPhone);
  const toast = useScreenState((state) => state.toast);
  // The title bar hands over its element through slotRef, and the place receives it as
  // toolbarSlot. It is state and not a ref because the element exists only after the first commit:
  // the place gets null first, and setting the state draws it again with the element.
  const [toolbarSlot, setToolbarSlot] = useState<HTMLDivElement | null>(null);
  useLook();
  useScreenServices(source);
  useAddonServices(useScreen());
  // Used for the parts that people would miss, with a way to try again. Cursors, agent parts,
  // notifications and arriving pages fall back to nothing instead, so their failure leaves no mark
  // on the screen.
  const crashed = (retry: () => void) => <CrashedPart onRetry={retry} />;

  // The boundaries are separate so that a crash in the sidebar, say, leaves the page usable. The
  // one around the place also gets the place as its subject. The toast is keyed by its message: a
  // different message mounts a new notice, while the same message again keeps the one that is
  // there.
  return (
    <div className={isPhone ? "app-shell phone" : "app-shell"}>
      <WindowTitle />
      <button type="button" className="skip-link" onClick={() => actions.toggleOverlay("palette")}>
        Search and commands
      </button>
      {isPhone && isPanelOpen && (
        <div className="sidebar-scrim" role="presentation" onClick={actions.closePanel} />
      )}
      <ErrorBoundary fallback={crashed}>
        <OpenRail isTeam={source.kind === "team"} />
      </ErrorBoundary>
      {isPanelOpen && (
        <ErrorBoundary fallback={crashed}>
          <OpenSidebar source={source} />
        </ErrorBoundary>
      )}
      {source.kind === "team" && (
        <ErrorBoundary fallback={() => null}>
          <OpenCursors />
        </ErrorBoundary>
      )}
      <div className="screen-column">
        <ErrorBoundary fallback={crashed}>
          <OpenTitleBar source={source} slotRef={setToolbarSlot} />
        </ErrorBoundary>
        <Banners source={source} onUnlockCloud={onUnlockCloud} />
        {source.kind === "team" && <RequiredAddonsBanner team={source.team} />}
        <ErrorBoundary fallback={crashed}>
          <OpenFindBar />
        </ErrorBoundary>
        <ErrorBoundary fallback={crashed} subject={place}>
          <Place place={place} toolbarSlot={toolbarSlot} onClose={actions.closePlace} />
        </ErrorBoundary>
        <NoticeArea />
        <ErrorBoundary fallback={crashed}>
          <OpenTabDock />
        </ErrorBoundary>
      </div>
      <ErrorBoundary fallback={() => null}>
        <AgentParts source={source} />
      </ErrorBoundary>
      <ScreenOverlays source={source} />
      <ErrorBoundary fallback={() => null}>
        <NotificationPlace teamId={source.kind === "team" ? source.team.id : null} />
      </ErrorBoundary>
      <ErrorBoundary fallback={() => null}>
        <ArrivingPages
          onArrived={actions.setSelectedPage}
          onRestore={actions.restorePage}
          showToast={showToast}
        />
      </ErrorBoundary>
      {toast && <Notice key={toast.message} {...toast} />}
    </div>
  );
}

/** Whether the panel with the pages is open. On a phone it lies over the page, and begins closed. */
function usePanel(isPhone: boolean): boolean {
  // The hooks below run on every drawing and take a condition as an argument, since React does not
  // allow hooks to be called conditionally.
  const { actions, memory } = useScreen();
  const isOpen = useScreenState((state) => state.isPanelOpen);
  // Runs on mounting and whenever the layout switches between phone and desktop, not when the
  // panel is toggled. What somebody opened or closed by hand therefore lasts until the layout
  // changes: going to phone closes the panel, going back opens it.
  useEffect(() => memory.set({ isPanelOpen: !isPhone }), [memory, isPhone]);
  // Only on a phone does the open panel count as a layer and guide the focus; beside the page it
  // is an ordinary part of the screen.
  useLayer(actions.closePanel, isPhone && isOpen);
  useDrawerFocus(isPhone && isOpen);
  return isOpen;
}

/**
 * The marked entry is worked out by the kind of the current place, not remembered here, so it
 * follows however the place was reached. The daily note is hidden in a team, just as OpenSidebar
 * offers no template for it there.
 */
function OpenRail({ isTeam }: { isTeam: boolean }) {
  const { actions } = useScreen();
  const { openDialog } = useAccount();
  const isPanelOpen = useScreenState((state) => state.isPanelOpen);
  const place = usePlace();
  const workspace = useSettledWorkspace();
  const views = useScreenState((state) => state.addonViews);
  return (
    <Rail
      views={views}
      onOpenView={actions.toggleView}
      workspace={workspace}
      marked={kindOfPlace(place).railMark(place)}
      onSelect={actions.openFromSidebar}
      onOpenSearch={() => actions.toggleOverlay("palette")}
      onOpenDailyNote={() => actions.openDailyNote()}
      hideDailyNote={isTeam}
      onOpenSettings={() => openDialog({ kind: "settings" })}
      panelOpen={isPanelOpen}
      onTogglePanel={actions.togglePanel}
    />
  );
}

function OpenSidebar({ source }: { source: WorkspaceSource }) {
  const screen = useScreen();
  const { actions } = screen;
  const workspace = useSettledWorkspace();
  const { readOnly } = useWorkspaceStatus(useOpenStore());
  const selectedPageId = useSelectedPageId();
  const account = useAccount();
  const files = useFileStore();
  // The second argument of then answers only a failed fetch of the sharing code. Whatever goes
  // wrong inside shareTemplate does not reach this toast, because both handlers belong to the same
  // step.
  const shareTemplate = (id: string) =>
    templateSharing.fetch().then(
      (sharing) => sharing.shareTemplate(id, screen, account, files),
      () => screen.showToast("The link could not be made. Check your connection.", "error"),
    );
  const rowTargets = useRowTargets();
  const transfer = useTransfer();
  // Some entries are passed as undefined where they do not apply: sharing a template needs a
  // server, and using one for daily notes needs a workspace that is not a team's. The team name
  // needs two checks, because a source of kind "team" can hold a team whose own kind is something
  // else.
  return (
    <Sidebar
      workspace={workspace}
      selectedPageId={selectedPageId}
      readOnly={readOnly}
      teamName={source.kind === "team" && source.team.kind === "team" ? source.team.name : undefined}
      canOpenWindow={desktop()?.window?.open !== undefined}
      onSelect={actions.openFromSidebar}
      onCreatePage={(parentId) => actions.createPage(parentId)}
      onOpenAddNew={() => actions.openAddNew()}
      onDeletePage={actions.trashPage}
      onDuplicatePage={actions.duplicatePage}
      onSaveAsTemplate={actions.saveAsTemplate}
      onMoveTo={actions.openPageMove}
      onOpenPageIn={actions.openPageIn}
      onRenamePage={actions.renamePage}
      onMovePage={actions.movePage}
      onMoveBlockToPage={actions.moveBlockToPage}
      onRestorePage={actions.restorePage}
      onDeleteForever={actions.deletePageForever}
      onEmptyTrash={actions.emptyTrash}
      onCreateTemplate={actions.createTemplate}
      onShareTemplate={hasServer() ? (id) => void shareTemplate(id) : undefined}
      copyTargets={transferTargets(account)}
      onCopyTemplateTo={(templateId, targetId) => transfer(templateId, targetId, true)}
      sharedPages={account.user && <SharedWithMe />}
      rowTargets={rowTargets}
      onUseForRows={actions.useForRows}
      onUseForDaily={source.kind === "team" ? undefined : actions.useForDaily}
    />
  );
}

/** The other members who have the workspace open. */
function useOthers() {
  const { user } = useAccount();
  const { presence } = useWorkspaceStatus(useOpenStore());
  // Compares user ids and not connections, so the user's own second window is left out as well.
  // With nobody signed in the id is undefined and everyone present stays in the list.
  return presence.filter((person) => person.userId !== user?.id);
}

function OpenCursors() {
  const { store } = useScreen();
  const { pages } = useSettledWorkspace();
  const pageId = useSelectedPageId();
  const people = useOthers();
  // Alone in the workspace, LiveCursors is not drawn at all.
  if (people.length === 0) return null;
  // No selected page is an empty string in the screen state, but null for the cursors.
  return <LiveCursors pageId={pageId || null} people={people} pages={pages} send={store.sendCursor} />;
}

function OpenTitleBar({
  source,
  slotRef,
}: {
  source: WorkspaceSource;
  slotRef: RefCallback<HTMLDivElement>;
}) {
  const { actions } = useScreen();
  const status = useWorkspaceStatus(useOpenStore());
  const navigation = useScreenState((state) => state.navigation);
  const place = usePlace();
  const selectedPageId = useSelectedPageId();
  // Back has one more reason than forward: a place in front can be left even when the tab has no
  // earlier page. The pages are needed because the history holds entries that are checked against
  // what the workspace contains.
  const [canGoBack, canGoForward] = useSettled(({ pages }) => [
    isInFront(place) || canMoveInHistory(navigation, -1, pages),
    canMoveInHistory(navigation, 1, pages),
  ]);
  const showSaveStatus = useWorkspace((workspace) => workspace.settings.showSaveStatus === true);
  const others = useOthers();
  // The two figures about people differ on purpose. With you, one member on this page and one on
  // another, onlineCount is 3, since it counts the whole presence list, while collaborators holds
  // only the member on this page. Outside a team the count is left undefined.
  return (
    <TitleBar
      canGoBack={canGoBack === true}
      onBack={actions.goBack}
      canGoForward={canGoForward === true}
      onForward={() => actions.moveInHistory(1)}
      onNewTab={actions.newTab}
      onNewWindow={desktop()?.window?.open && (() => actions.openWindow())}
      pageSlotRef={slotRef}
      {...saveStatus(status, source)}
      showSaveStatus={showSaveStatus}
      collaborators={others
        .filter((person) => person.pageIds.includes(selectedPageId))
        .map((person) => ({ id: person.userId, name: person.name }))}
      onlineCount={source.kind === "team" ? status.presence.length : undefined}
    />
  );
}

function Banners({ source, onUnlockCloud }: ScreenLayoutProps) {
  const { saveProblem, syncState, syncDetail, cloudActive } = useWorkspaceStatus(useOpenStore());
  // A personal workspace can have a team too: the one that holds its cloud copy.
  const team = source.kind === "team" ? source.team : source.cloud?.team;
  // For a personal workspace that team is shown only when the copy is in use or waits to be
  // unlocked. Otherwise the banner gets no team, even if source.cloud names one.
  const hasCopy = source.kind === "team" || cloudActive || onUnlockCloud !== undefined;
  return (
    <WorkspaceBanner
      saveProblem={saveProblem}
      team={hasCopy ? team : undefined}
      syncState={syncState}
      syncDetail={syncDetail}
      personal={source.kind === "local"}
      onUnlock={onUnlockCloud}
    />
  );
}

function OpenFindBar() {
  const { actions } = useScreen();
  const find = useScreenState((state) => state.find);
  const selectedPageId = useSelectedPageId();
  const place = usePlace();
  // A shared page is not the selected page of this workspace, so its id has to come from the
  // place. Without this the search would run on the page behind it.
  const pageId = place.kind === "shared" ? place.pageId : selectedPageId;
  // An empty id means that no page is there to search, so the bar stays away even while
  // find.isOpen is true.
  if (!find.isOpen || pageId === "") return null;
  return (
    <FindInPage
      open
      pageId={pageId}
      query={find.query}
      focusKey={find.focusCount}
      onQueryChange={actions.setFindQuery}
      onClose={actions.closeFind}
    />
  );
}

function OpenTabDock() {
  const { actions } = useScreen();
  const navigation = useScreenState((state) => state.navigation);
  const { pages } = useSettledWorkspace();
  // A single tab needs no dock.
  if (navigation.tabs.length < 2) return null;
  // A tab shows what lies in front of its page, if anything. When no face is found, for example
  // for a page that is gone, an empty one takes its place: dropping the entry would shift the
  // later tabs against activeTab and the actions.
  return (
    <TabDock
      tabs={navigation.tabs.map(({ page, front }) => faceOf(front ?? page, pages) ?? { title: "", icon: "" })}
      activeTab={navigation.active}
      onSelectTab={actions.selectTab}
      onCloseTab={actions.closeTab}
    />
  );
}
