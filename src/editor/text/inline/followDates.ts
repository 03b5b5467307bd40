/*
 * At every report of the clock, builds a fresh chip from the token text of each date or reminder
 * in the document and copies its attributes over.
 */
import { parseMentionChip } from "../../../model/text/mentionChips.ts";
import type { Unsubscribe } from "../../../platform/desktopBridge.ts";
import { followClock } from "../../../ui/clock.ts";
import { createChipElement } from "./chipElement.ts";

const dates = ".inline-chip:is([data-kind=date], [data-kind=remind])";

/** Keeps words like "Tomorrow" true in texts that stay on the screen. */
export const followDates = (): Unsubscribe =>
  followClock((now) => {
    for (const element of document.querySelectorAll(dates)) {
      const token = element.textContent;
      const chip = parseMentionChip(token);
      if (!chip) continue;
      // Comparing first spares unchanged chips a DOM write; an attribute that the fresh chip lacks
      // stays.
      for (const { name, value } of createChipElement(token, chip, undefined, now).attributes)
        if (element.getAttribute(name) !== value) element.setAttribute(name, value);
    }
  });
