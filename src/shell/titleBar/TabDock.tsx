import { X } from "lucide-react";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { moveBetweenTabs } from "../../ui/menu/tabKeys.ts";
import "./tabDock.css";

export interface DockTab {
  title: string;
  icon: string;
}

export interface TabDockProps {
  tabs: readonly DockTab[];
  activeTab: number;
  onSelectTab(index: number): void;
  onCloseTab(index: number): void;
}

/** One tab alone has no dock: the page then gets what the closed tab had. */
function focusActiveTab(): void {
  const active = document.querySelector('.tab-dock [aria-selected="true"]');
  returnFocus(active ?? document.querySelector(".page-scroll"));
}

/** The open tabs below the page, as soon as there are two. */
export function TabDock({ tabs, activeTab, onSelectTab, onCloseTab }: TabDockProps) {
  return (
    <div role="tablist" aria-label="Open pages" className="tab-dock" onKeyDown={moveBetweenTabs}>
      {tabs.map(({ title, icon }, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: one page can stand in several tabs, only their place differs
          key={index}
          role="presentation"
          className="dock-tab"
          data-active={index === activeTab || undefined}
        >
          <button
            type="button"
            role="tab"
            aria-selected={index === activeTab}
            tabIndex={index === activeTab ? 0 : -1}
            translate="no"
            title={title || "Ruvel"}
            onClick={() => onSelectTab(index)}
            onMouseDown={(event) => {
              if (event.button === 1) event.preventDefault();
            }}
            onAuxClick={(event) => {
              if (event.button === 1) onCloseTab(index);
            }}
          >
            <PageIcon icon={icon} size={15} />
            <span dir={title ? "auto" : undefined}>{title || "Ruvel"}</span>
          </button>
          <IconButton
            icon={X}
            size={13}
            label="Close tab"
            shortcut="closeTab"
            onClick={() => {
              onCloseTab(index);
              setTimeout(focusActiveTab);
            }}
          />
        </div>
      ))}
    </div>
  );
}
