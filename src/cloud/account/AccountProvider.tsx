import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { Notice } from "../../ui/Notice.tsx";
import { Account, type AccountOptions } from "./account.ts";
import { AccountContext } from "./accountContext.ts";

/** Gives every part of the interface the signed-in person. */
export function AccountProvider({ options, children }: { options?: AccountOptions; children: ReactNode }) {
  const [account] = useState(() => new Account(options));
  const state = useSyncExternalStore(account.subscribe, account.getState);
  useEffect(() => {
    void account.start();
    return account.stop;
  }, [account]);

  // The operations are fields of the account, so this copies them as they are.
  return (
    <AccountContext value={{ ...account, ...state }}>
      {children}
      {state.notice && <Notice key={state.notice.message} {...state.notice} />}
    </AccountContext>
  );
}
