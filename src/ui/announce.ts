let region: HTMLElement | undefined;

/** Says something to people who hear the screen and could not tell it otherwise. */
export function announce(text: string): void {
  region ??= document.createElement("div");
  region.className = "only-read-aloud";
  region.role = "status";
  region.textContent = "";
  if (!region.isConnected) document.body.append(region);
  // Read is what changes: not what stands there when the region appears, nor the same words again.
  setTimeout(() => region?.append(text), 100);
}
