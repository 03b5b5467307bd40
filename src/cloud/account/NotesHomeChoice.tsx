import { CardChoice } from "../../ui/fields/Choice.tsx";
import type { NotesHome } from "./googleSignIn.ts";

export function NotesHomeChoice({ value, onChange }: { value: NotesHome; onChange(value: NotesHome): void }) {
  return (
    <CardChoice
      label="Your notes"
      value={value}
      onChange={onChange}
      options={[
        { value: "private", label: "Private", hint: "Notes stay on this device. Nothing is uploaded." },
        {
          value: "cloud",
          label: "Cloud synced",
          hint: "Notes on every device, end-to-end encrypted with a password only you know.",
        },
      ]}
    />
  );
}
