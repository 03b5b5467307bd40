/*
 * Draws the foot of the sidebar: buttons for templates and trash, the panel that each of them
 * opens, and a line that says where the open workspace is kept. SidebarFooter holds which panel is
 * open and uses one sorted list of templates for both the count and the panel. WorkspaceHome needs
 * no props: it reads the account, the cloud lock and the desktop shell itself.
 */
import { Cloud, FolderOpen, HardDrive, LayoutTemplate, Lock, Trash2, UserPlus, Users } from "lucide-react";
import { useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { templatesIn } from "../../model/pagesWhere.ts";
import type { Page, TrashEntry } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import type { IconComponent } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { useCloudLocked } from "../gate/cloudLock.ts";
import type { TransferTarget } from "../screen/transferTargets.ts";
import type { TemplateActions, TemplateTarget } from "./TemplatesPanel.tsx";
import type { TrashActions } from "./TrashPanel.tsx";
import "./sidebarFooter.css";

const TemplatesPanel = lazyPart(() => import("./TemplatesPanel.tsx").then((file) => file.TemplatesPanel));
const TrashPanel = lazyPart(() => import("./TrashPanel.tsx").then((file) => file.TrashPanel));

export interface SidebarFooterActions extends TemplateActions, TrashActions {}

interface SidebarFooterProps {
  pages: PageMap;
  trash: readonly TrashEntry[];
  dailyTemplate: string | undefined;
  readOnly: boolean;
  teamName: string | undefined;
  copyTargets: readonly TransferTarget[];
  rowTargets: readonly TemplateTarget[];
  actions: SidebarFooterActions;
  /**
   * Sidebar sets this by whether onShareTemplate was given, and the templates panel gets it beside
   * the actions.
   */
  canShareTemplates: boolean;
  canUseForDaily: boolean;
}

/**
 * Sorting uses this too, so pages without a title stand together under "Untitled".
 */
const titleOf = (page: Page) => page.title || "Untitled";

const byTitle = (one: Page, other: Page) => titleOf(one).localeCompare(titleOf(other));

/** Templates, trash, and where the open workspace lives. */
export function SidebarFooter({ pages, trash, actions, ...rest }: SidebarFooterProps) {
  // One value for both panels, so opening one closes the other.
  const [panel, setPanel] = useState<"templates" | "trash" | null>(null);
  // The sort makes a copy, so the array from templatesIn keeps its order.
  const templates = templatesIn(pages).toSorted(byTitle);
  const close = () => setPanel(null);
  // FooterPanel ignores presses on data-panel-button. Without that mark, the press would close the
  // open panel and the click that follows would open it again.
  const button = (name: "templates" | "trash", label: string, Icon: IconComponent, count: number) => (
    <button
      type="button"
      className="sidebar-entry"
      data-panel-button
      aria-haspopup="dialog"
      aria-expanded={panel === name}
      onClick={() => setPanel(panel === name ? null : name)}
    >
      <Icon size={16} />
      <span className="tree-title">{label}</span>
      {count > 0 && <span className="sidebar-count">{count}</span>}
    </button>
  );
  return (
    <footer className="sidebar-footer">
      {panel === "templates" && (
        <TemplatesPanel templates={templates} actions={actions} onClose={close} {...rest} />
      )}
      {panel === "trash" && <TrashPanel trash={trash} actions={actions} onClose={close} />}
      {button("templates", "Templates", LayoutTemplate, templates.length)}
      {button("trash", "Trash", Trash2, trash.length)}
      <WorkspaceHome />
    </footer>
  );
}

/** Says where the notes on screen are kept, with the next step from there. */
export function WorkspaceHome() {
  const { activeTeam, activeSpace, cloudTeam, teams, user, openDialog } = useAccount();
  // Undefined where desktop() gives nothing, and then the button for local storage is left out.
  const reveal = desktop()?.revealWorkspace;
  // An open activeSpace counts as local even when there is a cloud team.
  const hasCloudCopy = cloudTeam !== null && activeSpace === null;
  // Hooks must run at every draw, so this comes before the early return for an open team, which
  // has no use for it.
  const isLocked = useCloudLocked();
  if (activeTeam) {
    const count = activeTeam.members?.length ?? 0;
    const isPersonal = activeTeam.kind === "personal";
    // A personal team is "Synced to your cloud" whatever its count. Another team with three
    // members is "Shared with your team"; with one, or with no member list and so a count of 0, it
    // is "Connected".
    const place = isPersonal ? "Synced to your cloud" : count > 1 ? "Shared with your team" : "Connected";
    return (
      <div className="workspace-home">
        <HomePill icon={Cloud} text={place} />
        {!isPersonal && (
          <button
            type="button"
            className="icon-button workspace-members"
            aria-label={count > 0 ? `Members: ${count}` : "Members"}
            data-tip="Members"
            onClick={() => openDialog({ kind: "settings", section: "members" })}
          >
            <Users size={16} />
            {count > 0 && <span className="sidebar-count">{count}</span>}
          </button>
        )}
      </div>
    );
  }
  // No team is open from here on. Exactly one of the three pills shows: local without a cloud
  // copy, otherwise locked or synced.
  return (
    <div className="workspace-home">
      {!hasCloudCopy && <HomePill icon={HardDrive} text="Private & local" />}
      {hasCloudCopy && isLocked && <HomePill icon={Lock} text="Cloud sync is locked" />}
      {hasCloudCopy && !isLocked && <HomePill icon={Cloud} text="Synced to your cloud" />}
      {user && reveal && (
        <IconButton icon={FolderOpen} label="Show local storage" onClick={() => void reveal(user.id)} />
      )}
      {teams.length === 0 && (
        <IconButton
          icon={UserPlus}
          label="New Connected workspace"
          onClick={() => openDialog({ kind: "create-team" })}
        />
      )}
    </div>
  );
}

/**
 * The prop is renamed to Icon because JSX takes a lower-case tag for an HTML element.
 */
function HomePill({ icon: Icon, text }: { icon: IconComponent; text: string }) {
  return (
    <span className="workspace-home-pill">
      <Icon size={13} />
      <span>{text}</span>
    </span>
  );
}
