/*
 * Lists the integrations of a team and creates, edits, tests, rekeys and deletes them through the
 * server. Every request goes through run, which supplies the busy flag and the error text shared
 * by the whole pane. After a change to the list, it is loaded again from the server instead of
 * being patched locally. The form, the question and the last key shown are separate states, so a
 * key stays readable while the form closes or the list reloads.
 */
import { Plus } from "lucide-react";
import { use, useEffect, useEffectEvent, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import type { Integration, IntegrationList } from "../../api/contract/integrations.ts";
import type { Id, TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { announce } from "../../ui/announce.ts";
import { Button } from "../../ui/Button.tsx";
import { CopyRow } from "../../ui/CopyButton.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";
import { ApiReference } from "./ApiReference.tsx";
import { IntegrationEditor } from "./IntegrationEditor.tsx";
import { IntegrationItem } from "./IntegrationItem.tsx";
import { formOf, type IntegrationForm, newForm } from "./integrationForm.ts";
import "../connectors/connectors.css";
import "./integrations.css";

/** Programs of others that reach chosen pages of a workspace with a key. */
export function IntegrationsPane({ team }: { team: TeamRecord }) {
  return (
    <section className="settings-content integrations">
      <h2>Integrations</h2>
      <p className="form-note">
        Let n8n, Make, Zapier or your own scripts read and change chosen pages and databases in this workspace
        through HTTP requests. Each integration gets a key that reaches only the pages you connect to it, and
        their subpages.
      </p>
      <TeamIntegrations key={team.id} teamId={team.id} />
    </section>
  );
}

const keyAdvice =
  "Copy the key now; it is shown once. Anyone with it can reach the pages connected to this integration.";

interface ShownKey {
  name: string;
  key: string;
}

/** What stops a key at once is asked about first. */
interface Question {
  title: string;
  message: string;
  action: string;
  run(): void;
}

/**
 * The parent keys this by team id, so switching teams mounts it afresh, and no key, form or list
 * of one team is carried over to another.
 */
function TeamIntegrations({ teamId }: { teamId: Id }) {
  const { api } = useAccount();
  const { busy: isBusy, error, run } = useRequest();
  // Null until the first load succeeds, which is what tells loading apart from a team without
  // integrations.
  const [list, setList] = useState<IntegrationList | null>(null);
  // Only showKey sets this. A key therefore stays on screen until another replaces it or the pane
  // is left.
  const [shownKey, setShownKey] = useState<ShownKey | null>(null);
  const [form, setForm] = useState<IntegrationForm | null>(null);
  const [question, setQuestion] = useState<Question | null>(null);
  const address = apiPath`/api/teams/${teamId}/integrations`;

  // Does not go through run itself. Its callers await it inside theirs, so that the pane stays
  // busy until the new list is there and a failure shows as their error.
  const load = async () => setList((await api.get(address)) as IntegrationList);
  const store = use(WorkspaceStoreContext);
  // An effect event reads the current store and run without making them dependencies, so the
  // effect below loads once per mount and not again when they change.
  const loadFirst = useEffectEvent(async () => {
    // The server lists the pages that can be connected: one that was made just now is to be among them.
    await store?.saveNow();
    await run(load);
  });
  useEffect(() => void loadFirst(), []);

  const showKey = (shown: ShownKey) => {
    setShownKey(shown);
    announce(keyAdvice);
  };

  // Creating takes up to two requests, the integration first and its webhook address after it,
  // since the address can be refused on its own. Any failure skips the remaining steps and leaves
  // the form open with what was typed.
  const save = ({ id, name, canWrite, pageIds, webhookUrl }: IntegrationForm) =>
    run(async () => {
      const body = { name: name.trim(), canWrite, pageIds };
      const url = webhookUrl.trim() || null;
      if (id) await api.patch(`${address}/${id}`, { ...body, webhookUrl: url });
      else {
        const made = (await api.post(address, body)) as { key: string; integration: Integration };
        // Shown before the webhook request is sent: if that one fails, the key would otherwise be
        // lost, as it is shown only once.
        showKey({ name: body.name, key: made.key });
        // It is there now: when the next request fails, saving again must not make another one.
        setForm((current) => current && { ...current, id: made.integration.id });
        if (url) await api.patch(`${address}/${made.integration.id}`, { webhookUrl: url });
      }
      // Reached only when the requests above went through. The form is closed before the reload,
      // so a failing reload does not invite a second save.
      setForm(null);
      await load();
    });
  const sendTest = ({ id }: Integration) =>
    run(async () => {
      await api.post(`${address}/${id}/webhook/test`);
      // The list carries the webhook status, so it is loaded again to show how the test went.
      await load();
    });
  // The key comes back in the answer and takes the place of the one shown before; the list is not
  // loaded again.
  const makeKey = ({ id, name }: Integration) =>
    run(async () => {
      const { key } = (await api.post(`${address}/${id}/key`)) as { key: string };
      showKey({ name, key });
    });
  const remove = ({ id }: Integration) =>
    run(async () => {
      await api.del(`${address}/${id}`);
      await load();
    });

  // Stands alone when the first load fails, and below the list or the form once there is a list.
  const failure = error && (
    <p role="alert" className="form-error">
      {error}
    </p>
  );
  if (!list) return failure || <p className="form-note">Loading…</p>;
  // Comes before everything that offers an action, so an encrypted workspace shows neither the
  // form nor the API reference.
  if (list.encrypted) {
    return (
      <p className="form-note">
        <span>This workspace is end-to-end encrypted, so the server can't read it for an integration.</span>{" "}
        <span>For automations, create a Connected workspace. It works even with only you in it.</span>
      </p>
    );
  }
  return (
    <>
      {shownKey && (
        <div className="new-link">
          <h3 dir="auto">{shownKey.name}</h3>
          <p>{keyAdvice}</p>
          <CopyRow label="Key" text={shownKey.key} />
        </div>
      )}
      {form ? (
        <IntegrationEditor
          form={form}
          pages={list.pages}
          isBusy={isBusy}
          onChange={setForm}
          onSave={() => void save(form)}
          onCancel={() => setForm(null)}
        />
      ) : (
        <>
          {list.integrations.length === 0 && <p className="form-note">No integrations yet.</p>}
          {list.integrations.length > 0 && (
            <ul>
              {list.integrations.map((integration) => (
                <IntegrationItem
                  key={integration.id}
                  integration={integration}
                  isBusy={isBusy}
                  onEdit={() => setForm(formOf(integration))}
                  onTest={() => void sendTest(integration)}
                  onNewKey={() =>
                    setQuestion({
                      title: "Make a new key?",
                      message: "The old one stops working at once.",
                      action: "Make a new key",
                      // Kept as a function in the question, so nothing is sent until the dialog is
                      // confirmed.
                      run: () => void makeKey(integration),
                    })
                  }
                  onDelete={() =>
                    setQuestion({
                      title: "Delete this integration?",
                      message: "Its key stops working at once.",
                      action: "Delete",
                      run: () => void remove(integration),
                    })
                  }
                />
              ))}
            </ul>
          )}
          {list.canCreate && (
            <div>
              <Button icon={Plus} disabled={isBusy} onClick={() => setForm(newForm)}>
                New integration
              </Button>
            </div>
          )}
        </>
      )}
      {failure}
      <ApiReference />
      {question && (
        <ConfirmDialog
          title={question.title}
          message={question.message}
          action={question.action}
          isDangerous
          onConfirm={question.run}
          onClose={() => setQuestion(null)}
        />
      )}
    </>
  );
}
