import { createContext, use } from "react";

/** Whether entries stand in a menu; in dialogs, and beside fields, they are buttons. */
export const InMenuContext = createContext(true);

/** What an entry is for people who hear it; `checked` is absent where nothing can be chosen. */
export function useEntryRole(checked?: boolean, kind: "checkbox" | "radio" = "checkbox") {
  if (!use(InMenuContext)) return { "aria-pressed": checked };
  return checked === undefined ? { role: "menuitem" } : { role: `menuitem${kind}`, "aria-checked": checked };
}
