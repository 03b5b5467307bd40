import { use } from "react";
import { AccountContext } from "../../cloud/account/accountContext.ts";
import type { ColumnType } from "../../model/records.ts";

/** Why a property does not take a text. */
export const refusals: { readonly [Type in ColumnType]?: string } = {
  number: "Only a number fits this property.",
  date: "Only a date fits this property.",
  checkbox: "Only true or false fits this property.",
};

/** Tells somebody why what they typed in a cell or pasted there is gone. */
export function useRefusal(): (type: ColumnType) => void {
  const account = use(AccountContext);
  return (type) => {
    const reason = refusals[type];
    if (reason) account?.notify(reason, "error");
  };
}
