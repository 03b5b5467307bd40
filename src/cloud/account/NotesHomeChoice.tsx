/*
 * Offers two cards for where notes are kept and reports the pick through `onChange`, holding no
 * state of its own. The hint of the private card is chosen at each render: when
 * `forgetsAfterWeek()` is true, it adds that the browser deletes the notes after seven days.
 */
import { forgetsAfterWeek } from "../../platform/lastingStorage.ts";
import { CardChoice } from "../../ui/fields/Choice.tsx";
import type { NotesHome } from "./googleSignIn.ts";

export function NotesHomeChoice({ value, onChange }: { value: NotesHome; onChange(value: NotesHome): void }) {
  return (
    <CardChoice
      label="Your notes"
      value={value}
      onChange={onChange}
      options={[
        {
          value: "private",
          label: "Private",
          hint: forgetsAfterWeek()
            ? "Notes stay on this device, and nothing is uploaded. This browser deletes them when you don't open Ruvel for seven days."
            : "Notes stay on this device. Nothing is uploaded.",
        },
        {
          value: "cloud",
          label: "Cloud synced",
          hint: "Notes on every device, end-to-end encrypted with a password only you know.",
        },
      ]}
    />
  );
}
