/*
 * Checks in a real browser that the picker stays a text field while it has the focus, even when
 * models arrive.
 */
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { ModelPicker } from "./ModelPicker.tsx";

test("the list of a provider does not take the field away in which somebody types", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const draw = (value: string, models: readonly string[]) =>
    root.render(<ModelPicker label="Model" value={value} models={models} onChange={() => {}} />);
  draw("", []);
  const field = screen.getByRole("textbox", { name: "Model" });
  await field.click();
  draw("my-mod", ["large", "small"]);
  await expect.element(field).toHaveFocus();
  // Leaving the field brings the list, where the unlisted "my-mod" must be an option of its own to
  // stay chosen.
  await userEvent.tab();
  await expect.element(screen.getByRole("combobox", { name: "Model" })).toHaveValue("my-mod");
  root.unmount();
});
