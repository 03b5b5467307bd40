import { createRoot } from "react-dom/client";
import "../ui/base.css";
import { registerAddons } from "../addons/register.ts";
import { consumePagePath } from "../api/pageLinks.ts";
import { AccountProvider } from "../cloud/account/AccountProvider.tsx";
import { installErrorLog } from "../cloud/support/errorLog.ts";
import { forgetNotesKeys } from "../cloud/vault/notesKeyCache.ts";
import { registerDatabases } from "../database/register.ts";
import { registerExchange } from "../exchange/register.ts";
import { followShareLinks } from "../exchange/sharing/shareLinks.ts";
import { startLocalization } from "../i18n/startLocalization.ts";
import { desktop, phone } from "../platform/shell.ts";
import { Tooltips } from "../ui/Tooltips.tsx";
import { setUpDocument } from "./documentSetUp.ts";
import { AccountGate } from "./gate/AccountGate.tsx";
import { ErrorBoundary } from "./gate/ErrorBoundary.tsx";
import { followTemplateLinks } from "./templates/waitingShare.ts";

/*
 * The order matters: the language before anything is drawn, the error log before anything can fail, and
 * the address before the account reads it.
 */
await startLocalization();
installErrorLog();
if (desktop()?.arabicSpell)
  void import("../i18n/spelling/startArabicSpelling.ts").then((spelling) => spelling.startArabicSpelling());
if (desktop() || phone())
  await import("../store/device/shellStorage.ts").then(({ openShellStorage }) => openShellStorage());
setUpDocument();
registerDatabases();
registerExchange();
registerAddons();
consumePagePath();
followTemplateLinks();
followShareLinks();
if (phone()) await import("./launchLinks.ts").then(({ followPhoneLinks }) => followPhoneLinks());

createRoot(document.getElementById("root") as HTMLElement).render(
  <ErrorBoundary>
    <AccountProvider options={{ forgetNotesKeys }}>
      <AccountGate />
    </AccountProvider>
    <Tooltips />
  </ErrorBoundary>,
);
