/*
 * Shows the button that makes a subscription link for a database and opens Google Calendar with
 * it, and a second one that ends the link. On mounting it asks whether a link exists already;
 * after that, making and ending a link keep that state up to date. Progress, hints and errors all
 * go through one status text, and nothing is shown unless the person is signed in to the cloud and
 * the database is their own.
 */
import { CalendarPlus } from "lucide-react";
import { useEffect, useState } from "react";
import { openLink } from "../../api/links.ts";
import { localize } from "../../i18n/localize.ts";
import type { DatabaseBlock } from "../../model/records.ts";
import { copyText } from "../../platform/clipboard.ts";
import { useDatabaseActions } from "../../seams/workspaceContexts.ts";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { isCloudEncrypted, useCloudSignedIn } from "../cloudWorkspace.ts";
import { createCalendarLink, endCalendarLink, hasCalendarLink } from "./calendarLinks.ts";
import "./calendarFeedButton.css";

const encryptedQuestion =
  "Your workspace is end-to-end encrypted, so Google cannot read it. To share this calendar, Ruvel keeps a readable copy of its titles and dates on the server and updates it after you edit them. Everything else stays encrypted. Continue?";

/** Google's page for calendars from an address. */
const subscribePage = (feed: string) =>
  `https://calendar.google.com/calendar/r?cid=${encodeURIComponent(feed.replace(/^https?:/, "webcal:"))}`;

interface CalendarFeedButtonProps {
  database: DatabaseBlock;
  pageId: string;
}

/** Subscribes to the dates of a database from outside. */
export function CalendarFeedButton({ database, pageId }: CalendarFeedButtonProps) {
  const isInCloud = useCloudSignedIn();
  // A page that others share belongs to their workspace, not to the open one: no actions come with it.
  const isOwn = useDatabaseActions() !== null;
  const [status, setStatus] = useState("");
  const [isLinked, setLinked] = useState(false);
  /** Shown when it could not be copied. */
  const [address, setAddress] = useState("");
  useEffect(() => {
    if (!isInCloud || !isOwn) return;
    // Set to false by the cleanup, so that a late answer for an earlier database does not mark
    // this one as linked.
    let isCurrent = true;
    // Without a connection there is nothing to turn off.
    hasCalendarLink(database.id).then(
      (isThere) => isCurrent && isThere && setLinked(true),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [isInCloud, isOwn, database.id]);
  // Must stay below the hooks: React needs the same hooks in the same order on each render.
  if (!isInCloud || !isOwn) return null;

  async function addToGoogleCalendar() {
    if (isCloudEncrypted() && !window.confirm(localize(encryptedQuestion))) return;
    setStatus("Making link…");
    setAddress("");
    try {
      // Not awaited yet: browsers may refuse a copy that starts too long after the click, so
      // copyText gets the promise itself. Awaiting it again below gives the same link and makes no
      // second one; if making it failed, that throws there and the message becomes the status.
      const making = createCalendarLink(pageId, database);
      const isCopied = await copyText(making);
      const feed = await making;
      setLinked(true);
      setStatus(
        isCopied
          ? "Link copied. If Google shows an error, paste it under Other calendars → From URL."
          : "If Google shows an error, paste this link under Other calendars → From URL:",
      );
      if (!isCopied) setAddress(feed);
      // Comes last, so that the link can already be turned off, and copied by hand if need be,
      // even when opening the page fails. An address that begins with "https:" is passed on as
      // "webcal:".
      await openLink(subscribePage(feed));
    } catch (error) {
      setStatus((error as Error).message);
    }
  }

  async function turnOff() {
    setAddress("");
    try {
      // If this fails, the link still counts as there and the button stays for another try.
      await endCalendarLink(database.id);
      setLinked(false);
      setStatus("Calendars that use the link get nothing more.");
    } catch (error) {
      setStatus((error as Error).message);
    }
  }

  return (
    <div className="calendar-feed" data-navigates="">
      <Button
        variant="quiet"
        data-tip="Subscribe to this calendar in Google Calendar (read-only)"
        onClick={() => void addToGoogleCalendar()}
      >
        <CalendarPlus size={14} />
        Add to Google Calendar
      </Button>
      {status && <span role="status">{status}</span>}
      {isLinked && (
        <Button variant="quiet" onClick={() => void turnOff()}>
          Turn off link
        </Button>
      )}
      {address && (
        <TextField
          readOnly
          dir="ltr"
          aria-label="Link of this calendar"
          value={address}
          onFocus={(event) => event.currentTarget.select()}
        />
      )}
    </div>
  );
}
