import { useState } from "react";

const prefix = "ruvel.unsent:";

export function readUnsent(key: string): string | null {
  try {
    return sessionStorage.getItem(prefix + key);
  } catch {
    return null;
  }
}

/** Null forgets it. */
export function keepUnsent(key: string, text: string | null): void {
  try {
    if (text === null) sessionStorage.removeItem(prefix + key);
    else sessionStorage.setItem(prefix + key, text);
  } catch {
    // Without it the text lasts as long as its field.
  }
}

/**
 * A text that counts only once it is sent or confirmed, such as a comment. Until then this window keeps it, whatever
 * becomes of its field, also through a reload. `forget` is for when it was sent or given up.
 */
export function useUnsentText(
  key: string,
  initial = "",
): [text: string, setText: (text: string) => void, forget: () => void] {
  const [text, showText] = useState(() => readUnsent(key) ?? initial);
  const setText = (next: string) => {
    showText(next);
    keepUnsent(key, next === initial ? null : next);
  };
  return [text, setText, () => keepUnsent(key, null)];
}
