/*
 * Draws the form for a new or an existing integration and reports each edit as a whole new form
 * object. It holds no form state of its own: the parent keeps the form, passes it back in and does
 * the saving. Whether the form has an id decides the heading and the label of the submit button,
 * so both change when the parent fills in the id after creating. The page list is worked out from
 * the flat pages and the chosen ids on each render.
 */
import { type FormEvent, useId } from "react";
import type { ConnectablePage } from "../../api/contract/integrations.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { CopyButton } from "../../ui/CopyButton.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { type IntegrationForm, type PageChoice, pageChoices } from "./integrationForm.ts";

/** The form of one integration. */
export function IntegrationEditor({
  form,
  pages,
  isBusy,
  onChange,
  onSave,
  onCancel,
}: {
  form: IntegrationForm;
  pages: readonly ConnectablePage[];
  isBusy: boolean;
  onChange(form: IntegrationForm): void;
  onSave(): void;
  onCancel(): void;
}) {
  // The signing secret is shown only while the address is filled in too, so emptying the address
  // hides it before anything is saved.
  const { id, name, canWrite, pageIds, webhookUrl, webhookSecret } = form;
  const pagesLabel = useId();
  // A name of spaces only counts as empty.
  const canSave = name.trim() !== "" && !isBusy;
  const submit = (event: FormEvent) => {
    // Without this the browser would send the form itself and reload the page.
    event.preventDefault();
    // Checked here as well as on the button, so that a submit event cannot start a second save
    // while one is running.
    if (canSave) onSave();
  };
  const choices = pageChoices(pages, pageIds);
  return (
    <form className="integration-editor" onSubmit={submit}>
      <h3>{id ? "Edit integration" : "New integration"}</h3>
      <TextField
        label="Name"
        maxLength={80}
        placeholder="n8n"
        autoFocus
        value={name}
        onChange={(event) => onChange({ ...form, name: event.target.value })}
      />
      <Checkbox
        label="Can add and change pages and rows"
        checked={canWrite}
        onChange={(checked) => onChange({ ...form, canWrite: checked })}
      />
      <fieldset className="field" aria-labelledby={pagesLabel}>
        <span className="field-label" id={pagesLabel}>
          Connected pages
        </span>
        {choices.length === 0 ? (
          <p className="form-note">No pages yet.</p>
        ) : (
          <div className="text-field connected-pages">
            {choices.map((choice) => (
              <PageCheckbox
                key={choice.page.id}
                choice={choice}
                onChange={(isChosen) => {
                  // Taking the id out first keeps it from being listed twice. With ["a", "b"],
                  // ticking "c" gives ["a", "b", "c"] and clearing "a" gives ["b"].
                  const others = pageIds.filter((pageId) => pageId !== choice.page.id);
                  // Only the pressed page is added or removed. Pages below it follow through
                  // pageChoices and are not written into pageIds.
                  onChange({ ...form, pageIds: isChosen ? [...others, choice.page.id] : others });
                }}
              />
            ))}
          </div>
        )}
        <p className="field-hint">Password-locked pages are never shown to integrations.</p>
      </fieldset>
      <TextField
        label="Webhook address (optional)"
        type="url"
        dir="ltr"
        placeholder="https://n8n.example.com/webhook/ruvel"
        hint="Ruvel sends an event here when a connected page or row changes. In n8n, paste the webhook URL of a Ruvel Trigger node, or of a Webhook node set to POST."
        value={webhookUrl}
        onChange={(event) => onChange({ ...form, webhookUrl: event.target.value })}
      />
      {webhookSecret && webhookUrl && (
        <div className="copy-row signing-secret">
          <TextField
            label="Signing secret"
            dir="ltr"
            readOnly
            value={webhookSecret}
            onFocus={(event) => event.currentTarget.select()}
          />
          <CopyButton label="Copy secret" text={webhookSecret} />
        </div>
      )}
      <div className="integration-actions">
        <Button type="submit" variant="primary" disabled={!canSave}>
          {id ? "Save" : "Create and show key"}
        </Button>
        <Button disabled={isBusy} onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </form>
  );
}

/**
 * A page reached through one above it is ticked but disabled, because it can only be let go by
 * clearing the page above. The indent grows by 18 pixels a level, so a page two levels down starts
 * 36 pixels in.
 */
function PageCheckbox({
  choice: { page, level, isConnected, isReached },
  onChange,
}: {
  choice: PageChoice;
  onChange(isChosen: boolean): void;
}) {
  return (
    <label className="checkbox-row" style={{ paddingInlineStart: 18 * level }}>
      <input
        type="checkbox"
        className="checkbox"
        checked={isConnected}
        disabled={isReached}
        onChange={(event) => onChange(event.target.checked)}
      />
      <PageIcon icon={page.icon} />
      <span dir="auto" data-empty-title={page.title ? undefined : ""}>
        {page.title || "Untitled"}
      </span>
    </label>
  );
}
