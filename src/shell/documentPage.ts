/*
 * Starts the page's localization and, if it holds a list of installers, unhides the entries whose
 * download answers with success.
 */
import "./documentPage.css";
import { startLocalization } from "../i18n/startLocalization.ts";

/** Offers only the programs that this server really has. */
async function showInstallers(list: HTMLElement): Promise<void> {
  for (const entry of list.querySelectorAll<HTMLElement>("[data-installer]")) {
    // HEAD asks without loading the program; a failed request becomes null, so one entry's failure
    // does not end the loop.
    const answer = await fetch(`/download/${entry.dataset.installer}`, { method: "HEAD" }).catch(() => null);
    if (!answer?.ok) continue;
    entry.hidden = false;
    list.hidden = false;
  }
}

void startLocalization("documents");
const installers = document.querySelector<HTMLElement>("[data-installers]");
if (installers) void showInstallers(installers);
