/** What people read about one function. */
export interface FunctionText {
  /** The call with its arguments: "?" after an optional one, "…" where more may follow. */
  signature: string;
  description: string;
  /** A formula that uses it. */
  example: string;
}
