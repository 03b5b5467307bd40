import { use } from "react";
import { AccountContext } from "../../cloud/account/accountContext.ts";
import type { ColumnType } from "../../model/records.ts";

/** Why a property does not take a text. */
export const refusals: { readonly [Type in ColumnType]?: string } = {
  number: "Only a number fits this property.",
  date: "Only a date fits this property.",
  checkbox: "Only true or false fits this property.",
};

/** Tells somebody who left a cell why what they typed there is gone. */
export function useRefusal(type: ColumnType): () => void {
  const account = use(AccountContext);
  return () => account?.notify(refusals[type] ?? "", "error");
}
