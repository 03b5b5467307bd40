/*
 * Shows one integration as a name, a line of facts, the state of its webhook and, for those who
 * may manage it, a row of buttons. It makes no requests and keeps no state: every button calls
 * back to the parent, which disables them all through isBusy while a request runs.
 */
import { Fragment, useId } from "react";
import type { Integration } from "../../api/contract/integrations.ts";
import { Button } from "../../ui/Button.tsx";

interface IntegrationActions {
  onEdit(): void;
  onTest(): void;
  onNewKey(): void;
  onDelete(): void;
}

/** One integration in the list, with what may be done to it. */
export function IntegrationItem({
  integration,
  isBusy,
  onEdit,
  onTest,
  onNewKey,
  onDelete,
}: IntegrationActions & { integration: Integration; isBusy: boolean }) {
  const { name, canWrite, pageIds, lastUsedAt, webhookUrl, webhookStatus, canManage } = integration;
  // Ties the button group to the name, so a screen reader can tell the Edit button of one
  // integration from that of the next.
  const nameId = useId();
  // A read-only integration with one page and no use so far reads "Read only · 1 page · Not used
  // yet". The count is of the connected pages themselves, without their subpages. The texts also
  // serve as React keys, so they must differ from each other.
  const facts = [
    canWrite ? "Can read and edit" : "Read only",
    pageIds.length === 1 ? "1 page" : `${pageIds.length} pages`,
    lastUsedAt ? `Last used ${new Date(lastUsedAt).toLocaleDateString()}` : "Not used yet",
  ];
  return (
    <li className="integration">
      <h3 id={nameId} dir="auto">
        {name}
      </h3>
      <p className="form-note">
        {facts.map((fact, index) => (
          <Fragment key={fact}>
            {index > 0 && " · "}
            <span>{fact}</span>
          </Fragment>
        ))}
      </p>
      {webhookUrl && (
        <p className="field-hint">
          {webhookStatus ? (
            <>
              <span>Webhook:</span> <span>{webhookStatus}</span>
            </>
          ) : (
            "Webhook: nothing sent yet"
          )}
        </p>
      )}
      {canManage && (
        <div role="group" aria-labelledby={nameId}>
          <Button variant="quiet" disabled={isBusy} onClick={onEdit}>
            Edit
          </Button>
          {webhookUrl && (
            <Button variant="quiet" disabled={isBusy} onClick={onTest}>
              Send test event
            </Button>
          )}
          <Button variant="quiet" disabled={isBusy} onClick={onNewKey}>
            New key
          </Button>
          <Button variant="quiet" disabled={isBusy} onClick={onDelete}>
            Delete
          </Button>
        </div>
      )}
    </li>
  );
}
