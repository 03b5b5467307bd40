/*
 * Asks whether a template shared by somebody else should be added, showing its icon, title and the
 * beginning of its text. It holds no state and stores nothing: both answers go to the caller
 * through callbacks.
 */
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import type { TemplateShare } from "./sharedTemplate.ts";
import "./sharedTemplate.css";

interface AddSharedTemplateDialogProps extends TemplateShare {
  /**
   * The dialog does not close itself after this, so the caller has to take it off the screen.
   */
  onAdd(): void;
  onClose(): void;
}

const previewLines = 8;

/** Shows what somebody shares before it joins the person's own templates. */
export function AddSharedTemplateDialog({ page, sharedBy, onAdd, onClose }: AddSharedTemplateDialogProps) {
  // Blank lines are dropped before the cut, so they don't use up the preview: of 12 lines with 3
  // blank, 9 remain and the first 8 are shown. If none remain, the preview box is left out.
  const lines = blocksToPlainText(page.blocks)
    .filter((line) => line.trim())
    .slice(0, previewLines);
  return (
    <Dialog
      title="Add template"
      kicker={`Template from ${sharedBy}`}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button data-autofocus variant="primary" onClick={onAdd}>
            Add to my templates
          </Button>
        </>
      }
    >
      <h3 className="shared-template-title">
        <PageIcon icon={page.icon} size={22} />
        <span dir="auto" data-empty-title={page.title ? undefined : true}>
          {page.title || "Untitled"}
        </span>
      </h3>
      {lines.length > 0 && (
        <div className="shared-template-preview" dir="auto" translate="no">
          {lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
            <p key={index}>{line}</p>
          ))}
        </div>
      )}
      <p className="form-note">A copy goes to your templates. Nothing else is shared either way.</p>
    </Dialog>
  );
}
