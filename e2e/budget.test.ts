/*
 * Enters the same budget as people in Germany, the United States and Egypt would write it, and
 * checks that the table understands the same numbers. Amounts go through four entrances in turn:
 * pasting, typing into a cell, a filter's value and a button's action. Each step builds on the
 * rows left by the one before, so their order matters.
 */
import { afterEach, test } from "vitest";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

/** The amounts in the last column, as the table shows them. */
const amounts = (device: Device): Promise<string[]> =>
  device.tab
    .getByRole("textbox", { name: "Cost", exact: true })
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value));

/**
 * Lines count from 1 here. The press lands three pixels inside the corner of the cell, beside its
 * field, so that the cell is selected and a paste can fill the rows below.
 */
async function pressAmount(device: Device, line: number): Promise<void> {
  const field = device.tab.getByRole("textbox", { name: "Cost", exact: true }).nth(line - 1);
  await field.locator("xpath=ancestor::td").click({ position: { x: 3, y: 3 } });
}

/**
 * Builds the event inside the page, which needs neither the system's clipboard nor permission to
 * read it. It goes to whatever has the focus, so a cell must have been pressed first.
 */
async function paste(device: Device, text: string): Promise<void> {
  await device.tab.evaluate((copied) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", copied);
    const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  }, text);
}

async function addProperty(device: Device, name: string, type: string): Promise<void> {
  await device.clicks("Add property");
  await device.write(name);
  await device.clicks(type);
}

// The pasted amounts fill one row each, and "shown" is what their fields then hold: no grouping,
// no currency, and the decimal sign of the locale. "1.500,25" becomes "1500,25" in German, and
// "(49.00)", as accountants write a loss, becomes "-49" in English.
test.each([
  {
    locale: "de-DE",
    pasted: ["1.500,25", "49,- €", "12,5"],
    shown: ["1500,25", "49", "12,5"],
    typed: "1.200",
    over: "1200,5",
    written: "2.975,5",
    set: "2975,5",
  },
  {
    locale: "en-US",
    pasted: ["$1,500.25", "(49.00)", "12.5"],
    shown: ["1500.25", "-49", "12.5"],
    typed: "1,200",
    over: "1200.5",
    written: "$2,975.50",
    set: "2975.5",
  },
  {
    locale: "ar-EG",
    pasted: ["١٬٥٠٠٫٢٥", "٤٩ ج.م.", "١٢٫٥"],
    shown: ["1500.25", "49", "12.5"],
    typed: "١٬٢٠٠",
    over: "١٢٠٠٫٥",
    written: "٢٬٩٧٥٫٥",
    set: "2975.5",
  },
])("a budget is kept as people write amounts in $locale", async ({ locale, ...amount }) => {
  const device = await openDevice({ locale });
  const { tab } = device;
  await signUp(device, newPerson("Jana"));
  await device.newPage("Household", "/database");
  await tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  await tab.locator("tr[data-row-id]").first().waitFor();
  await addProperty(device, "Cost", "Number");
  await device.press("Escape");

  await pressAmount(device, 1);
  await paste(device, amount.pasted.join("\n"));
  await eventually(() => amounts(device)).toEqual(amount.shown);
  await pressAmount(device, 2);
  await device.press("Enter");
  await device.write(amount.typed);
  await device.press("Enter");
  // "1.200" typed in German is twelve hundred and not 1.2, as "1,200" is in English. It replaces
  // the second amount.
  await eventually(async () => (await amounts(device))[1]).toBe("1200");

  await device.clicks("Filter");
  await device.clicks("Add a filter");
  await tab.getByRole("combobox", { name: "Property" }).selectOption("Cost");
  await tab.getByRole("combobox", { name: "Condition" }).selectOption(">");
  await device.fills("Value", amount.over);
  // Of 1500.25, 1200 and 12.5 only the first is over 1200.5. Were the decimal sign taken for
  // grouping, the limit would be 12005 and no row would remain.
  await eventually(() => amounts(device)).toEqual(amount.shown.slice(0, 1));
  await device.clicks("Remove all filters");
  await device.press("Escape");

  const { written, set } = amount;
  await addProperty(device, "Fix", "Button");
  await device.clicks("New action");
  await device.write("Edit this page");
  await device.press("Enter");
  await tab.getByRole("combobox", { name: "Property" }).last().selectOption("Cost");
  await device.fills("New value", "much");
  // Leaving the field is what has its value checked.
  await device.press("Tab");
  await device.sees("Only a number fits this property.");
  await device.fills("New value", written);
  await device.press("Tab", "Escape");
  // The second button of this name is the one in the first row, whose amount changes.
  await tab.getByRole("button", { name: "Fix", exact: true }).nth(1).click();
  await eventually(async () => (await amounts(device))[0]).toBe(set);
});
