/*
 * Puts an operator's answer to a support request into a plain text mail, in Arabic when lang is
 * "ar" and in English for every other value.
 */
import type { UserRow } from "../accounts/users.ts";
import type { Mail } from "../frame/mails.ts";

interface Answer {
  ticketId: string;
  operator: string;
  message: string;
}

export function supportAnswerMail(
  { email, name, lang }: Pick<UserRow, "email" | "name" | "lang">,
  { ticketId, operator, message }: Answer,
): Mail {
  const [subject, greeting, end] =
    lang === "ar"
      ? [
          `رد على طلبك رقم ${ticketId}`,
          `مرحباً ${name}،`,
          "للرد افتح Ruvel، ثم الإعدادات، ثم المساعدة والدعم.",
        ]
      : [
          `An answer to your request #${ticketId}`,
          `Hello ${name},`,
          "To write back, open Ruvel and go to Settings, Help & support.",
        ];
  // Blank lines part the four blocks, and the message goes in as written.
  return { to: email, subject, text: `${[greeting, message, operator, end].join("\n\n")}\n` };
}
