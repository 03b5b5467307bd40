import { Plus, Settings } from "lucide-react";
import { type ReactNode, useState } from "react";
import { onlyOpensAddress, restingButton } from "../../../model/buttons.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { ButtonBlock } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { slots } from "../../../seams/slots.ts";
import { useIsOnlyRead } from "../../../seams/workspaceContexts.ts";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { BlockDragContext } from "../../list/useBlockDrag.ts";
import "./templateButton.css";

type TemplateProps = Pick<BlockKindProps<ButtonBlock>, "block" | "pages" | "onUpdate" | "renderEditor">;

/** The blocks that a press inserts. Nothing is dragged between them and the page. */
function TemplateEditor({ block, pages, onUpdate, renderEditor }: TemplateProps): ReactNode {
  const [firstLine] = useState(() => [createBlock()]);
  return (
    <BlockDragContext value={null}>
      <div className="button-template">
        {renderEditor?.({
          blocks: block.template.length > 0 ? block.template : firstLine,
          onChange: (template) => onUpdate((button) => ({ ...button, template })),
          pages,
          nesting: "toggle",
        })}
      </div>
    </BlockDragContext>
  );
}

function ButtonSettings(props: TemplateProps) {
  const { block, pages, onUpdate } = props;
  const ActionsEditor = slots.buttonActions.value?.Editor;
  const template = <TemplateEditor {...props} />;
  return (
    <div className="button-settings">
      <TextField
        label="Button name"
        placeholder="Add a task"
        value={block.label}
        onChange={(event) => {
          const label = event.target.value;
          onUpdate((button) => ({ ...button, label }));
        }}
      />
      {ActionsEditor ? (
        <ActionsEditor
          block={block}
          pages={pages}
          onChange={({ actions }) => onUpdate((button) => ({ ...button, actions }))}
          renderTemplate={() => template}
        />
      ) : (
        template
      )}
    </div>
  );
}

export function TemplateButton({ onPress, ...props }: BlockKindProps<ButtonBlock>) {
  const { label, actions } = props.block;
  const [isOpen, setOpen] = useState(false);
  const opensAddress = onlyOpensAddress(props.block);
  const isOnlyRead = useIsOnlyRead();
  const isResting = isOnlyRead && !opensAddress;
  const isConfigured = isOpen && !isOnlyRead;
  return (
    <div className="template-button">
      <div className="template-button-line">
        <button
          type="button"
          className="button button-plain"
          disabled={actions?.length === 0}
          aria-disabled={isResting || undefined}
          data-tip={isResting ? restingButton : undefined}
          data-navigates={opensAddress ? "" : undefined}
          onClick={onPress}
        >
          <Plus size={16} />
          <span dir="auto" data-empty-title={label ? undefined : ""}>
            {label || "Untitled button"}
          </span>
        </button>
        {!isOnlyRead && (
          <button
            type="button"
            className={isOpen ? "button button-quiet" : "icon-button"}
            aria-label={isOpen ? "Done configuring" : "Configure button"}
            aria-expanded={isOpen}
            data-tip={isOpen ? undefined : "Configure"}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? "Done" : <Settings size={16} />}
          </button>
        )}
      </div>
      {isConfigured && <ButtonSettings {...props} />}
    </div>
  );
}
