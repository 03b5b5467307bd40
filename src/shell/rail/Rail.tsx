import { Blocks, CalendarDays, House, PanelLeft, Search, Settings } from "lucide-react";
import type { Workspace } from "../../model/records.ts";
import { AddonIcon } from "../../pages/palette/AddonIcon.tsx";
import type { IconComponent } from "../../ui/Button.tsx";
import { LogoMark } from "../../ui/brand/Logo.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isMac } from "../../ui/shortcuts/shortcutText.ts";
import { HelpMenu } from "./HelpMenu.tsx";
import { InboxPanel } from "./InboxPanel.tsx";
import "./rail.css";

/** A full-page view that an add-on offers. */
export interface RailView {
  key: string;
  title: string;
  /** A shortcut such as "Mod+Shift+K". */
  keys?: string;
  /** A picture of which only the shape counts. */
  iconUrl?: string;
}

export interface RailProps {
  workspace: Workspace;
  /** The page or view on screen, by its id or key. */
  marked?: string;
  onSelect(pageId: string): void;
  onOpenSearch(): void;
  onOpenDailyNote(): void;
  hideDailyNote?: boolean;
  views?: readonly RailView[];
  onOpenView?(key: string): void;
  onOpenSettings(): void;
  panelOpen: boolean;
  onTogglePanel(): void;
}

const noViews: readonly RailView[] = [];

/** The first top-level page: where Home leads. */
function homePageOf({ rootPageIds, pages }: Workspace): string | undefined {
  return rootPageIds.find((id) => pages[id] && !pages[id].template);
}

/** The narrow column from which everything else is reached; on phones a bar at the lower edge. */
export function Rail({
  workspace,
  marked,
  onSelect,
  onOpenSearch,
  onOpenDailyNote,
  hideDailyNote = false,
  views = noViews,
  onOpenView,
  onOpenSettings,
  panelOpen,
  onTogglePanel,
}: RailProps) {
  const homeId = homePageOf(workspace);
  return (
    <div className="rail">
      <LogoMark title="Ruvel" className="rail-mark" />
      <nav className="rail-ways" aria-label="Go to">
        <IconButton
          icon={PanelIcon}
          size={18}
          label={panelOpen ? "Close pages" : "Open pages"}
          shortcut="sidebar"
          className="rail-panel"
          aria-expanded={panelOpen}
          onClick={onTogglePanel}
        />
        <IconButton
          icon={House}
          size={18}
          label="Home"
          disabled={!homeId}
          aria-current={homeId && homeId === marked ? "page" : undefined}
          onClick={() => homeId && onSelect(homeId)}
        />
        <IconButton icon={Search} size={18} label="Search" shortcut="search" onClick={onOpenSearch} />
        {!hideDailyNote && (
          <IconButton
            icon={CalendarDays}
            size={18}
            label="Today"
            shortcut="dailyNote"
            onClick={onOpenDailyNote}
          />
        )}
        {views.map(({ key, title, keys, iconUrl }) => (
          <IconButton
            key={key}
            icon={iconUrl ? viewIcon(iconUrl) : Blocks}
            size={18}
            label={title}
            data-tip-keys={keys?.replace("Mod", isMac ? "⌘" : "Ctrl")}
            aria-current={key === marked ? "page" : undefined}
            onClick={() => onOpenView?.(key)}
          />
        ))}
        <InboxPanel />
      </nav>
      <div className="rail-end">
        <HelpMenu>
          <IconButton icon={Settings} size={18} label="Settings" onClick={onOpenSettings} />
        </HelpMenu>
      </div>
    </div>
  );
}

const PanelIcon = ({ size }: { size?: number }) => <PanelLeft size={size} className="points-along" />;

const viewIcons = new Map<string, IconComponent>();

/** An add-on's picture as an icon; the same component for the same picture, so that it stays in place. */
function viewIcon(url: string): IconComponent {
  const icon: IconComponent =
    viewIcons.get(url) ?? (({ size }) => <AddonIcon url={url} size={Number(size)} />);
  viewIcons.set(url, icon);
  return icon;
}
