import { localize } from "../../../i18n/localize.ts";
import { dateValueTooltip, parseLocalDateTime, reminderTime } from "../../../model/dateValues.ts";
import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { currentUserId } from "../../../model/people.ts";
import { mentionChipLabel, type ParsedMentionChip } from "../../../model/text/mentionChips.ts";
import { letterDirection } from "../../../model/text/textDirection.ts";
import { isPictureIcon } from "../../../seams/PageIcon.tsx";

/** What a mention says about itself; the styles draw it from there. */
function chipAttributes(
  chip: ParsedMentionChip,
  pages: PageMap | undefined,
  now: Date,
): Record<string, string | false | undefined> {
  switch (chip.kind) {
    case "user":
      return { "data-me": chip.id === currentUserId() && "" };
    case "date": {
      const reminder = reminderTime(chip.value);
      return {
        "data-remind": reminder !== null && "",
        "data-past": reminder !== null && reminder < now && "",
        title: dateValueTooltip(chip.value),
      };
    }
    case "remind": {
      const at = parseLocalDateTime(chip.at);
      const when = at.toLocaleString(undefined, { dateStyle: "full", timeStyle: "short" });
      return { "data-past": at < now && "", title: localize(`Reminder: ${when}`) };
    }
    case "page": {
      const page = findPage(pages, chip.id);
      const isMissing = pages !== undefined && !page;
      return {
        "data-page-id": chip.id,
        "data-label": page && (page.title.trim() || localize("Untitled")),
        "data-icon": page?.icon && !isPictureIcon(page.icon) && page.icon,
        "data-missing": isMissing && "",
        title: localize(isMissing ? "This page is no longer available" : "Open page"),
      };
    }
    case "row":
      return { "data-row-id": chip.id, title: localize("Open record") };
  }
}

/**
 * A mention in a text. Its token stays in the document without any size, so that the text keeps every
 * stored character; what people see is its label.
 */
export function createChipElement(
  token: string,
  chip: ParsedMentionChip,
  pages?: PageMap,
  now = new Date(),
): HTMLElement {
  const element = document.createElement("span");
  element.className = "inline-chip";
  element.contentEditable = "false";
  const attributes = {
    "data-kind": chip.kind,
    "data-label": mentionChipLabel(chip, now),
    ...Object.fromEntries(
      Object.entries(chipAttributes(chip, pages, now)).filter(([, value]) => typeof value === "string"),
    ),
  };
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  // Written in the direction of its label; that of the text around it is the text's own matter.
  element.dir = letterDirection(element.dataset.label ?? "") ?? "ltr";
  // Read aloud are the label, as it was written, and what a press does, never the token.
  element.setAttribute("role", chip.kind === "user" ? "img" : "button");
  element.setAttribute("aria-label", element.dataset.label ?? "");
  element.translate = false;

  const hidden = document.createElement("span");
  hidden.className = "chip-token";
  hidden.textContent = token;
  element.append(hidden);
  return element;
}
