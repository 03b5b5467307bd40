/*
 * Draws one record as a card that opens the record when pressed. The cover hook turns the record's
 * picture reference into an address, and the card leaves out the picture's place only when the
 * hook says null, so an empty place stands while loading goes on. A locked record is still drawn
 * as a button, but pressing it does nothing.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import type { MediaRef } from "../../../model/records.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { OpenButton } from "../art/OpenButton.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import "./figures.css";

/** One row as a card. */
export function SpotlightTile({ result, openRecord, resolveImage }: ModuleTileProps) {
  const record = result.shape === "record" ? result.record : null;
  // Called before the early return because hooks must run on every render; without a record it
  // gets undefined and gives null.
  const cover = useCover(record?.cover, resolveImage);
  if (!record) return <p className="tile-empty">{strings.nothingToShow}</p>;
  const { icon, name, props, locked } = record;
  return (
    <OpenButton className="tile-opens spotlight-tile" onClick={() => !locked && openRecord(record)}>
      {cover !== null && (
        <span className="spotlight-cover">{cover && <img alt="" src={cover} draggable={false} />}</span>
      )}
      <span className="spotlight-text">
        <span className="spotlight-name" dir="auto">
          {icon && <PageIcon icon={icon} />}
          {name}
        </span>
        {props.length > 0 && (
          <span className="tile-faint spotlight-props">
            {props.map((property, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two properties may have the same name
              <span key={place} dir="auto">
                {property.text}
              </span>
            ))}
          </span>
        )}
      </span>
    </OpenButton>
  );
}

/** The picture of a card: undefined while it comes, null when there is none. */
function useCover(
  reference: MediaRef | undefined,
  resolveImage: ModuleTileProps["resolveImage"],
): string | null | undefined {
  const [loaded, setLoaded] = useState<{ reference: MediaRef; url: string | null }>();
  // The effect calls the newest resolver without depending on it, so a new function from the
  // parent loads nothing again.
  const resolve = useEffectEvent(resolveImage);
  useEffect(() => {
    if (!reference) return;
    // Cleared on cleanup, so a late answer for an earlier reference is dropped.
    let isWanted = true;
    const show = (url: string | null) => {
      if (isWanted) setLoaded({ reference, url });
    };
    // A failed load counts as having no picture.
    resolve(reference).then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [reference]);
  if (!reference) return null;
  // An address belongs to its reference: after a change the old picture is not shown for the new
  // one.
  return loaded?.reference === reference ? loaded.url : undefined;
}
