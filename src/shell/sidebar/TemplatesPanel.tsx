/*
 * Draws the panel that lists template pages and offers what can be done with each: open it, copy
 * its link, choose what it is used for, copy it elsewhere or move it to the trash. Each change
 * goes out through the actions object; the state held here is just which row has its list of
 * targets unfolded, and which of the two lists it is. Opening, copying and creating close the
 * panel first, while sharing, deleting and choosing a use leave it open. A read-only reader keeps
 * the open button and, where allowed, the link button.
 */
import { CopyPlus, Link, Plus, Trash2, WandSparkles } from "lucide-react";
import { useState } from "react";
import type { Page } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import type { TransferTarget } from "../screen/transferTargets.ts";
import { FooterPanel } from "./FooterPanel.tsx";
import { PageName } from "./PageName.tsx";

/** A database that a template is handed to. */
export interface TemplateTarget {
  /**
   * Comes back as the databaseId of onUseForRows when the person picks this target.
   */
  id: string;
  label: string;
}

/**
 * The optional handlers are called with ?., so a handler left out makes its button do nothing
 * instead of throwing. Whether a button is drawn is decided apart from them, by canShareTemplates,
 * canUseForDaily and the two target lists.
 */
export interface TemplateActions {
  onSelect(pageId: string): void;
  onDeletePage(pageId: string): void;
  onCreateTemplate(): void;
  onShareTemplate?(pageId: string): void;
  onCopyTemplateTo?(templateId: string, targetId: string): void;
  onUseForDaily?(templateId: string): void;
  onUseForRows?(templateId: string, databaseId: string): void;
}

interface TemplatesPanelProps {
  templates: readonly Page[];
  /**
   * Compared with the id of each template to show its daily button as pressed; undefined presses
   * none.
   */
  dailyTemplate: string | undefined;
  readOnly: boolean;
  /**
   * Without a name the heading reads "My templates" and the hint about colleagues is left out.
   */
  teamName: string | undefined;
  /**
   * An empty list hides the copy button in the rows, so an empty choice is never unfolded from it.
   */
  copyTargets: readonly TransferTarget[];
  rowTargets: readonly TemplateTarget[];
  actions: TemplateActions;
  canShareTemplates: boolean;
  canUseForDaily: boolean;
  onClose(): void;
}

/** Pages that others start from. */
export function TemplatesPanel({
  templates,
  dailyTemplate,
  readOnly,
  teamName,
  copyTargets,
  rowTargets,
  actions,
  canShareTemplates,
  canUseForDaily,
  onClose,
}: TemplatesPanelProps) {
  /** At most one template shows where it can be used or copied to. */
  const [targets, setTargets] = useState<{ id: string; kind: "use" | "copy" } | null>(null);
  // Both id and kind have to match, which keeps the two lists of one row from showing together.
  const shows = (id: string, kind: "use" | "copy") => targets?.id === id && targets.kind === kind;
  // With { id: "a", kind: "use" } open, toggling a/use again gives null and folds it, a/copy swaps
  // the list within the row, and b/use closes row a by opening row b.
  const toggle = (id: string, kind: "use" | "copy") => setTargets(shows(id, kind) ? null : { id, kind });
  // Builds a click handler instead of running at once. The panel is told to close before the
  // action runs, so whatever the action opens comes after the closing.
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  return (
    <FooterPanel label="Templates" onClose={onClose}>
      <div>
        <h3 className="footer-panel-title">{teamName ? "Workspace templates" : "My templates"}</h3>
        {teamName && <p className="field-hint">{`Everyone in ${teamName} can use these.`}</p>}
      </div>
      <ul className="footer-panel-list">
        {templates.map(({ id, title, icon, passwordLocked }) => (
          <li key={id}>
            <div className="footer-panel-row">
              <button
                type="button"
                className="footer-panel-open"
                onClick={closeAnd(() => actions.onSelect(id))}
              >
                <PageIcon icon={icon} />
                <PageName title={title} className="tree-title" />
              </button>
              {canShareTemplates && (
                <IconButton
                  icon={Link}
                  label="Copy template link"
                  onClick={() => actions.onShareTemplate?.(id)}
                />
              )}
              {!readOnly && (canUseForDaily || rowTargets.length > 0) && (
                <IconButton
                  icon={WandSparkles}
                  label="Use for…"
                  aria-expanded={shows(id, "use")}
                  onClick={() => toggle(id, "use")}
                />
              )}
              {!readOnly && copyTargets.length > 0 && (
                <IconButton
                  icon={CopyPlus}
                  label="Copy to…"
                  aria-expanded={shows(id, "copy")}
                  onClick={() => toggle(id, "copy")}
                />
              )}
              {!readOnly && (
                <IconButton icon={Trash2} label="Move to Trash" onClick={() => actions.onDeletePage(id)} />
              )}
            </div>
            {shows(id, "use") && (
              <div className="template-targets">
                <span className="field-hint">Use for</span>
                {canUseForDaily && (
                  <button
                    type="button"
                    className="template-target"
                    aria-pressed={dailyTemplate === id}
                    onClick={() => actions.onUseForDaily?.(id)}
                  >
                    Daily notes
                  </button>
                )}
                {rowTargets.map((target) => (
                  <button
                    key={target.id}
                    type="button"
                    dir="auto"
                    className="template-target"
                    data-tip="New rows start from this template"
                    onClick={() => {
                      // Folds the list of targets but leaves the panel open. The daily button does
                      // not fold it, so its pressed state stays in sight after a click.
                      setTargets(null);
                      actions.onUseForRows?.(id, target.id);
                    }}
                  >
                    {target.label}
                  </button>
                ))}
              </div>
            )}
            {shows(id, "copy") && (
              <div className="template-targets">
                <span className="field-hint">Copy to</span>
                {copyTargets.map((target) => (
                  <button
                    key={target.id}
                    type="button"
                    dir={target.isName ? "auto" : undefined}
                    className="template-target"
                    onClick={closeAnd(() => actions.onCopyTemplateTo?.(id, target.id))}
                  >
                    {target.label}
                  </button>
                ))}
                {passwordLocked && (
                  <p className="field-hint">
                    Other members open it there with their own notes password, and the server can read it.
                  </p>
                )}
              </div>
            )}
          </li>
        ))}
      </ul>
      {templates.length === 0 && (
        <p className="footer-panel-empty">
          Save any page as a template from its ••• menu, or start one here.
        </p>
      )}
      {!readOnly && (
        <Button icon={Plus} onClick={closeAnd(actions.onCreateTemplate)}>
          New template
        </Button>
      )}
    </FooterPanel>
  );
}
