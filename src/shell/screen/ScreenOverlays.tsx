/*
 * Draws what covers the workspace, driven by three separate states: the screen's overlay, the
 * account's dialog and a template waiting to be taken over. The overlay slot holds one value, so
 * the palette and the other overlays exclude each other, while settings have their own state and
 * can be open at the same time. Zen and the prompt for the desktop app are decided on their own.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { desktop } from "../../platform/shell.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { Notice } from "../../ui/Notice.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { ErrorBoundary } from "../gate/ErrorBoundary.tsx";
import { usePendingTemplateShare } from "../templates/waitingShare.ts";
import { zenCode } from "./actions/zenActions.ts";
import { useScreenState, useSelectedPageId } from "./screenContext.ts";
import { useUiScale } from "./uiScale.ts";

const OpenSettings = lazyPart(() => import("./OpenSettings.tsx").then((file) => file.OpenSettings));
const OpenPalette = lazyPart(() => import("./OpenPalette.tsx").then((file) => file.OpenPalette), {
  isUrgent: true,
  takesTyping: true,
});
const OpenOverlay = lazyPart(() => import("./OpenOverlay.tsx").then((file) => file.OpenOverlay), {
  takesTyping: true,
});
const OfferedTemplate = lazyPart(() =>
  import("../templates/OfferedTemplate.tsx").then((file) => file.OfferedTemplate),
);
const OpenInAppPrompt = lazyPart(() =>
  import("../openInApp/OpenInAppPrompt.tsx").then((file) => file.OpenInAppPrompt),
);

/** In a browser on a system for which there is a desktop app. */
const hasDesktopApp = !desktop() && /windows/i.test(navigator.userAgent);

/** What lies over the workspace: one thing at a time, and the settings. */
export function ScreenOverlays({ source }: { source: WorkspaceSource }) {
  const { activeId, dialog } = useAccount();
  const isPhone = usePhoneLayout();
  // Worked out here and passed down, so the hook also runs while the settings are closed.
  const uiScale = useUiScale(useWorkspace((workspace) => workspace.settings.uiScale));
  const overlay = useScreenState((state) => state.overlay);
  const pageId = useSelectedPageId();
  const templateId = usePendingTemplateShare();
  const crashed = (retry: () => void) => (
    <Notice
      kind="error"
      message="This part could not be shown."
      action={{ label: "Try again", run: retry }}
    />
  );
  // Overlays and settings have separate boundaries, so a crash in one leaves the other standing.
  // The offered template is keyed by its id, so that another template starts with fresh state.
  return (
    <>
      <ErrorBoundary fallback={crashed} subject={overlay}>
        {overlay?.kind === "palette" && <OpenPalette />}
        {overlay && overlay.kind !== "palette" && (
          <OpenOverlay overlay={overlay} isTeam={source.kind === "team"} />
        )}
        {templateId && <OfferedTemplate key={templateId} id={templateId} />}
      </ErrorBoundary>
      <ErrorBoundary fallback={crashed} subject={dialog}>
        {dialog?.kind === "settings" && <OpenSettings section={dialog.section} uiScale={uiScale} />}
      </ErrorBoundary>
      <ErrorBoundary fallback={() => null}>
        <ShownZen />
      </ErrorBoundary>
      {hasDesktopApp && !isPhone && <OpenInAppPrompt pageId={pageId} workspaceId={activeId} />}
    </>
  );
}

/** Its code came with the veil under which it appears. */
function ShownZen() {
  const isShown = useScreenState((state) => state.zen.isShown);
  // Read directly, without a subscription. The code must therefore have arrived before isShown
  // turns true; until then nothing is drawn.
  const OpenZen = zenCode.part?.OpenZen;
  return isShown && OpenZen ? <OpenZen /> : null;
}
