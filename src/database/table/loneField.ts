import type { FocusEvent, FormEvent } from "react";

/**
 * With every letter the browser looks through all fields of the form that is written in, to fill them later:
 * in a table these are hundreds. So the table is a form, and the field that has the focus is outside of it.
 * Fields of what opens over the table have forms of their own.
 */
export const loneField = {
  onFocus: ({ target, currentTarget }: FocusEvent) => {
    const isInTable = currentTarget.contains(target);
    if (isInTable && target.matches("input, textarea")) target.setAttribute("form", "");
  },
  onBlur: ({ target }: FocusEvent) => target.removeAttribute("form"),
  onSubmit: (event: FormEvent) => event.preventDefault(),
};
