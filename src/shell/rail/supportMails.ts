import { appVersion } from "../../platform/appVersion.ts";

/** Where people write to when they are not signed in; a setting of the build. */
const supportAddress: string = import.meta.env?.VITE_RUVEL_SUPPORT_EMAIL ?? "";

function mailLink(subject: string, body: string): string {
  return `mailto:${supportAddress}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}

export function contactMail(subject: string, email: string | undefined): string {
  return mailLink(subject, `\n\n---\nRuvel ${appVersion}${email ? ` · ${email}` : ""}`);
}

export function bugMail(diagnostics: string): string {
  const questions = "What happened, and what did you expect?\n\n\nWhat were you doing just before?\n\n\n";
  return mailLink("Ruvel bug report", `${questions}---\n${diagnostics}`);
}
