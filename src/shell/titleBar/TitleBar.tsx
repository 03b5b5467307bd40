import { AppWindow, ArrowLeft, ArrowRight, Check, CloudOff, Eye, Plus, TriangleAlert } from "lucide-react";
import type { Ref } from "react";
import { desktop } from "../../platform/shell.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import type { IconComponent } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import "./titleBar.css";

const WindowControls = lazyPart(() => import("./WindowControls.tsx").then((file) => file.WindowControls));

export interface Collaborator {
  id: string;
  name: string;
}

export interface TitleBarProps {
  canGoBack: boolean;
  onBack(): void;
  canGoForward: boolean;
  onForward(): void;
  onNewTab(): void;
  /** Given where the shell can open windows. */
  onNewWindow?(): void;
  /** Receives the place into which the page view draws its toolbar. */
  pageSlotRef: Ref<HTMLDivElement>;
  /** "saved", "saving", "offline", "readonly"; anything else is a failure. Absent when there is nothing to say. */
  saveState?: string;
  saveLabel?: string;
  showSaveStatus: boolean;
  /** The other members who look at the page on screen. */
  collaborators?: readonly Collaborator[];
  /** Members in the workspace now, in a team workspace. */
  onlineCount?: number;
}

const nobody: readonly Collaborator[] = [];

/** The bar above the page: the way back, tabs, the page's own toolbar, who is here, and whether all is saved. */
export function TitleBar({
  canGoBack,
  onBack,
  canGoForward,
  onForward,
  onNewTab,
  onNewWindow,
  pageSlotRef,
  saveState,
  saveLabel,
  showSaveStatus,
  collaborators = nobody,
  onlineCount,
}: TitleBarProps) {
  const isNews = saveState !== "saved" && saveState !== "saving";
  return (
    <header className="title-bar">
      <nav className="title-bar-ways" aria-label="History">
        <IconButton
          icon={BackIcon}
          label="Back"
          shortcut="back"
          disabled={!canGoBack}
          className="way-back"
          onClick={onBack}
        />
        <IconButton
          icon={ForwardIcon}
          label="Forward"
          shortcut="forward"
          disabled={!canGoForward}
          className="way-forward"
          onClick={onForward}
        />
        <IconButton icon={Plus} label="New tab" shortcut="newTab" onClick={onNewTab} />
        {onNewWindow && (
          <IconButton icon={AppWindow} label="New window" shortcut="newWindow" onClick={onNewWindow} />
        )}
      </nav>
      <div ref={pageSlotRef} className="title-bar-page" />
      <Presence collaborators={collaborators} onlineCount={onlineCount} />
      {saveState && (showSaveStatus || isNews) && <SaveStatus state={saveState} label={saveLabel} />}
      {desktop()?.window?.minimize && <WindowControls />}
    </header>
  );
}

const BackIcon = ({ size }: { size?: number }) => <ArrowLeft size={size} className="points-along" />;
const ForwardIcon = ({ size }: { size?: number }) => <ArrowRight size={size} className="points-along" />;

const shownFaces = 4;

function Presence({
  collaborators,
  onlineCount = 0,
}: {
  collaborators: readonly Collaborator[];
  onlineCount?: number;
}) {
  if (collaborators.length > 0) {
    const names = collaborators.map(({ name }) => name).join(", ");
    const hint = collaborators.length === 1 ? `${names} is on this page` : `${names} are on this page`;
    const hidden = collaborators.length - shownFaces;
    return (
      <div className="title-bar-people" role="img" aria-label={hint} data-tip={hint}>
        {collaborators.slice(0, shownFaces).map(({ id, name }) => (
          <Avatar key={id} id={id} name={name} size={22} />
        ))}
        {hidden > 0 && <span translate="no">{`+${hidden}`}</span>}
      </div>
    );
  }
  if (onlineCount < 2) return null;
  const hint = `${onlineCount} people online in this workspace`;
  return (
    <div className="title-bar-online" data-tip={hint}>
      <span className="online-dot" aria-hidden="true" />
      <span>{`${onlineCount} online`}</span>
    </div>
  );
}

const SavingIcon = () => <Spinner size={13} />;

const saveLooks: Record<string, { icon: IconComponent; label: string }> = {
  saved: { icon: Check, label: "Saved locally" },
  saving: { icon: SavingIcon, label: "Saving" },
  offline: { icon: CloudOff, label: "Save failed" },
  readonly: { icon: Eye, label: "Save failed" },
};
const failedLook = { icon: TriangleAlert, label: "Save failed" };

function SaveStatus({ state, label }: { state: string; label: string | undefined }) {
  const look = saveLooks[state] ?? failedLook;
  const text = label ?? look.label;
  return (
    <div className="save-status" role="status" data-state={state} data-tip={text}>
      <look.icon size={15} />
      <span>{text}</span>
    </div>
  );
}
