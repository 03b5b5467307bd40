import { slots } from "../seams/slots.ts";
import { lazyPart } from "../ui/lazyPart.tsx";

/** Lets databases offer their dates to calendars elsewhere. */
export function registerExchange(): void {
  slots.calendarFeed.fill(
    lazyPart(() => import("./calendar/CalendarFeedButton.tsx").then((file) => file.CalendarFeedButton)),
  );
}
