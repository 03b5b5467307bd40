/*
 * Plays a sound for typing keys as they go down and come up, for as long as the setting is on.
 */
import { useEffect } from "react";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { playTypingSound } from "./typingSounds.ts";

/**
 * Printable keys have a one-character name, unlike "Shift" or "ArrowLeft", which stay silent.
 */
const isTypingKey = (event: KeyboardEvent) =>
  (event.key.length === 1 || event.key === "Backspace" || event.key === "Enter") && isPlainKey(event);

/** Lets the keys sound with which people write. */
export function useTypingSounds(isOn: boolean): void {
  useEffect(() => {
    if (!isOn) return;
    const sound = (event: KeyboardEvent) => {
      // A held key sounds once, since its repeated keydown events are skipped.
      if (isTypingKey(event) && !event.repeat) playTypingSound(event.key, event.type === "keyup");
    };
    window.addEventListener("keydown", sound, true);
    window.addEventListener("keyup", sound, true);
    return () => {
      window.removeEventListener("keydown", sound, true);
      window.removeEventListener("keyup", sound, true);
    };
  }, [isOn]);
}
