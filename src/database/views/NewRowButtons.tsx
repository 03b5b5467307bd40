/*
 * Makes new rows, empty or from a template, and sets which template is the default. The main
 * button gives addRow no template argument, the "Empty page" line gives it null, and a template's
 * line gives it that template, so null and a missing argument must be kept apart. The default is
 * stored on the block as an id, and the menu changes it in place without closing.
 */
import { ChevronDown, FileText, Pencil, Plus, Star } from "lucide-react";
import { useRef, useState } from "react";
import { templateTitle } from "../../model/databaseIndex.ts";
import type { Row } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import type { LayoutProps } from "./databaseView.ts";
import "./newRowButtons.css";

/** Makes a row and opens it; beside it, what new rows can start from. */
export function NewRowButtons({ view }: LayoutProps) {
  const [isOpen, setOpen] = useState(false);
  // The menu is anchored to the pair of buttons, not to the arrow alone, so it lines up with the
  // right edge of both.
  const group = useRef<HTMLDivElement>(null);
  return (
    <div ref={group} className="new-row-buttons">
      <Button variant="primary" onClick={() => view.addRow({}, true)}>
        New
      </Button>
      <IconButton
        icon={ChevronDown}
        label="Templates"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <FloatingMenu
          anchorRef={group}
          align="right"
          role="dialog"
          label="Templates"
          className="row-templates"
          onClose={() => setOpen(false)}
        >
          <TemplatesMenu view={view} onClose={() => setOpen(false)} />
        </FloatingMenu>
      )}
    </div>
  );
}

function TemplatesMenu({ view, onClose }: LayoutProps & { onClose(): void }) {
  const { block, change } = view;
  const { templates = [] } = block;
  // Looked up among the templates and not taken as stored: the id of a deleted template then
  // counts as no default, and "Empty page" is marked instead.
  const defaultId = templates.find(({ id }) => id === block.defaultTemplateId)?.id;
  // The old id is taken out first and a new one put in only if given. With undefined the block
  // ends up without the key at all, not with an empty one.
  const setDefault = (id: string | undefined) =>
    change(({ defaultTemplateId: _before, ...latest }) => ({
      ...latest,
      ...(id && { defaultTemplateId: id }),
    }));
  // Closes the menu before the act, since each act wrapped here opens or edits a page. Toggling
  // the default is not wrapped, so the star can be seen to change.
  const then = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <>
      <MenuCaption>{`Templates for ${block.title || "this database"}`}</MenuCaption>
      {templates.map((template) => {
        // Decides what the star does: on the default it clears the choice, on any other template
        // it moves the default there.
        const isDefault = template.id === defaultId;
        return (
          <TemplateLine
            key={template.id}
            template={template}
            title={templateTitle(block, template)}
            isDefault={isDefault}
            onUse={then(() => view.addRow({}, true, template))}
            onToggleDefault={() => setDefault(isDefault ? undefined : template.id)}
            onEdit={then(() => view.editTemplate(template.id))}
          />
        );
      })}
      <TemplateLine
        title="Empty page"
        isDefault={!defaultId}
        onUse={then(() => view.addRow({}, true, null))}
        onToggleDefault={defaultId ? () => setDefault(undefined) : undefined}
      />
      <MenuDivider />
      <MenuItem icon={Plus} label="New template" onSelect={then(view.newTemplate)} />
    </>
  );
}

interface TemplateLineProps {
  /** Absent for an empty page. */
  template?: Row;
  title: string;
  isDefault: boolean;
  onUse(): void;
  /**
   * Absent for the empty page while it is the default: there is nothing to switch off, so no star
   * is drawn.
   */
  onToggleDefault?(): void;
  /**
   * Absent for the empty page, which has no template to edit.
   */
  onEdit?(): void;
}

/**
 * The star and the pencil stand beside the menu item and not inside it, so pressing them does not
 * also start a new row.
 */
function TemplateLine({ template, title, isDefault, onUse, onToggleDefault, onEdit }: TemplateLineProps) {
  return (
    <div className="template-line">
      <MenuItem
        picture={template?.icon ? <PageIcon icon={template.icon} /> : <FileText size={16} />}
        label={title}
        hasOwnLabel={template !== undefined}
        hint={isDefault ? "Default" : undefined}
        onSelect={onUse}
      />
      {onToggleDefault && (
        <IconButton
          icon={isDefault ? FilledStar : Star}
          size={15}
          label={isDefault ? "Stop using as default" : "Set as default"}
          onClick={onToggleDefault}
        />
      )}
      {onEdit && <IconButton icon={Pencil} size={15} label="Edit template" onClick={onEdit} />}
    </div>
  );
}

/**
 * A component of its own because IconButton takes a component as its icon, not an element. Defined
 * outside the render, it stays the same component from one render to the next and is not mounted
 * anew.
 */
const FilledStar = ({ size }: { size?: number }) => <Star size={size} fill="currentColor" />;
