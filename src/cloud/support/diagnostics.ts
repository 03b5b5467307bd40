/*
 * Builds the plain text about app, device, workspace and recent errors that a bug report shows and
 * sends.
 */
import { readLanguage } from "../../i18n/language.ts";
import { appVersion } from "../../platform/appVersion.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { recentErrors } from "./errorLog.ts";

/**
 * The desktop shell is asked first, then the phone shell; with neither it is a browser. Any phone
 * platform except "android" is named iPhone.
 */
function platformName(): string {
  if (desktop()) return `Desktop (${navigator.platform})`;
  const platform = phone()?.platform;
  if (!platform) return "Browser";
  return platform === "android" ? "Android app" : "iPhone app";
}

/** What a bug report says about the device, for people who look into it. */
export function diagnosticsText(workspace: string): string {
  // For example "1280x720 at 2x", in CSS pixels.
  const size = `${window.innerWidth}x${window.innerHeight} at ${window.devicePixelRatio}x`;
  // These lines were shortened and had keys blanked out when they were logged.
  const errors = recentErrors();
  return [
    `Ruvel ${appVersion}, ${platformName()}`,
    `Language: ${readLanguage()}, window ${size}, ${navigator.onLine ? "online" : "offline"}`,
    `Workspace: ${workspace}`,
    `Recent errors:${errors.length > 0 ? `\n${errors.join("\n")}` : " none"}`,
  ].join("\n");
}
