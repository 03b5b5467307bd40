/*
 * Sends a new address and the current password to the server through the action runner that the
 * parent passes in. The address lives in React state, while the password stays in the DOM and is
 * read from the form at submit. Errors and the busy state sit in `actions` under the key "email",
 * so they belong to the parent and not to this form.
 */
import { type FormEvent, useState } from "react";
import type { UserRecord } from "../../api/contract/records.ts";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { type Actions, FormError } from "./accountActions.tsx";
import { useAccount } from "./accountContext.ts";
import { findMissing } from "./findMissing.ts";
import "./accountPane.css";

/** Gives the account another address, once it is confirmed where mails are sent. */
export function ChangeEmailForm({
  user,
  actions,
  autoFocus,
}: {
  user: UserRecord;
  actions: Actions;
  autoFocus?: boolean;
}) {
  const { api, config, refresh, notify } = useAccount();
  const [email, setEmail] = useState(user.email);
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Taken now because React sets `currentTarget` only while the event is handled, and the reset
    // below runs after the request.
    const form = event.currentTarget;
    const missing = findMissing(form);
    if (missing) return actions.fail("email", missing);
    const password = String(new FormData(form).get("password") ?? "");
    actions.run("email", async () => {
      await api.changeEmail(email, password);
      // Reached only when the request succeeded, so a refused change leaves the typed password in
      // its field.
      form.reset();
      // Only an explicit false means that no mail is sent; with no config yet, the person is
      // pointed to the inbox.
      notify(config?.emailEnabled === false ? "Email changed." : "Check your new inbox to confirm it.");
      await refresh();
    });
  };
  return (
    <section>
      <h3>Change email</h3>
      <form className="pane-form" noValidate onSubmit={submit}>
        <TextField
          type="email"
          dir="ltr"
          label="New email"
          autoFocus={autoFocus}
          required
          autoComplete="email"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
        <TextField
          name="password"
          type="password"
          dir="ltr"
          label="Current password"
          required
          autoComplete="current-password"
        />
        <FormError text={actions.errorOf("email")} />
        <Button
          type="submit"
          busy={actions.running === "email"}
          disabled={actions.running !== null || email.trim().toLowerCase() === user.email}
        >
          Change email
        </Button>
      </form>
    </section>
  );
}
