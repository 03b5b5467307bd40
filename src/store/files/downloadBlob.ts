import { phone } from "../../platform/shell.ts";

/** How long a temporary address stays, so that slow devices can begin the download. */
const addressLifetime = 60_000;

/** Hands a file to the person: as a download, or on the phone through the share sheet. */
export async function downloadBlob(content: Blob | string, fileName: string): Promise<void> {
  const name = fileName || "file";
  const shell = phone();
  if (shell) {
    const blob = typeof content === "string" ? await (await fetch(content)).blob() : content;
    await shell.saveFile(name, blob);
    return;
  }
  const link = document.createElement("a");
  link.href = typeof content === "string" ? content : URL.createObjectURL(content);
  link.download = name;
  link.click();
  if (typeof content !== "string") setTimeout(() => URL.revokeObjectURL(link.href), addressLifetime);
}
