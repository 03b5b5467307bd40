import { type Device, eventually } from "./people.ts";

/** Writes a slash and the name of an add-on's block. Add-ons start after the first screen: it may be offered late. */
export async function insertAddonBlock(device: Device, name: string): Promise<void> {
  const command = `/${name.toLowerCase()}`;
  const entry = device.tab.getByRole("option", { name }).first();
  await eventually(async () => {
    await device.write(command);
    const isOffered = await entry.waitFor({ timeout: 1000 }).then(
      () => true,
      () => false,
    );
    if (!isOffered) for (const _letter of command) await device.press("Backspace");
    return isOffered;
  }).toBe(true);
  await device.press("Enter");
}
