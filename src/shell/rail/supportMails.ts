import { appVersion } from "../../platform/appVersion.ts";

/*
 * Where people write to. Each build names its own addresses; those that stand here belong to nobody, so that no
 * mail ever reaches strangers.
 */
export const supportAddress: string = import.meta.env?.VITE_RUVEL_SUPPORT_EMAIL || "support@ruvel.example";
export const salesAddress: string = import.meta.env?.VITE_RUVEL_SALES_EMAIL || "sales@ruvel.example";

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
