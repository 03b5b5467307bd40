/**
 * Names the form of all that devices store and send. Raise it with every change that an interface of before would
 * misread or spoil: pages that are still open then write no more, and ask for a reload. What older forms left on a
 * device must still be read.
 */
export const spokenForm = 2;

/** The device holds, or the server speaks, a newer form than this page does. */
export class NewerForm extends Error {
  constructor() {
    super("Ruvel was updated. Reload to go on.");
  }
}

/** Nothing that is stored named its form at first. */
export function refuseNewerForm(form: unknown): void {
  if (typeof form === "number" && form > spokenForm) throw new NewerForm();
}
