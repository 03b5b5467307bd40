import type { ButtonBlock, Column } from "../../../model/records.ts";

/** A button property as the button that each of its cells shows; without actions it does nothing. */
export function buttonBlockOfProperty({ id, name, button }: Column): ButtonBlock {
  return {
    id,
    type: "button",
    label: button?.label || name || "Button",
    template: [],
    actions: button?.actions ?? [],
  };
}
