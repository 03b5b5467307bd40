import { apiErrors } from "../../api/contract/errors.ts";

/**
 * Says what a form still lacks, and leads to its field; empty when it is complete. For forms that answer in
 * their own line and not in bubbles of the browser (`noValidate`).
 */
export function findMissing(form: HTMLFormElement): string {
  const fields = [...form.querySelectorAll("input")];
  const field = fields.find(({ validity }) => !validity.valid);
  if (!field) return "";
  field.focus();
  if (field.type === "email") return apiErrors.bad_email[1];
  if (field.name === "name") return "Enter your name.";
  if (field.type === "password")
    return field.minLength > 0 ? apiErrors.short_password[1] : "Enter your password.";
  return "Fill this in first.";
}
