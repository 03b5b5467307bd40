import { readLanguage } from "../../i18n/language.ts";
import { serverBaseUrl, webOrigin } from "../../platform/serverAddress.ts";

/** The help pages in the interface's language. */
export function guideUrl(): string {
  return `${serverBaseUrl() || webOrigin()}/guide${readLanguage() === "ar" ? "/ar" : ""}`;
}
