/*
 * Shows a hook, with its place where `hookPlace` finds one in the palaces. The same line serves as
 * a hint before the answer and as the hook after it, where `onEdit` adds the Edit button.
 */
import { Anchor, MapPin } from "lucide-react";
import type { CardHook, MemoryPalace } from "../cards/spaceData.ts";
import { hookPlace } from "../schedule/palaceWalk.ts";

interface HookViewProps {
  hook: CardHook;
  palaces: readonly MemoryPalace[] | undefined;
  /** Shown before the answer. */
  hint?: boolean;
  onEdit?: () => void;
}

export function HookView({ hook, palaces, hint = false, onEdit }: HookViewProps) {
  const place = hookPlace(hook, palaces);
  // `hint || undefined` leaves `data-hint` out when there is no hint; a plain `false` would be
  // written as the attribute's text.
  return (
    <p className="study-hook" data-hint={hint || undefined}>
      <Anchor size={15} aria-label="Hook" />
      <span dir="auto">{hook.text}</span>
      {place && (
        <span className="study-hook-place">
          <MapPin size={13} aria-hidden="true" />
          <span dir="auto">{place}</span>
        </span>
      )}
      {onEdit && (
        <button type="button" onClick={onEdit}>
          Edit
        </button>
      )}
    </p>
  );
}
