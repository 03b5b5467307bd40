/** What of a key event matters to shortcuts. */
export type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey"> &
  Partial<Pick<KeyboardEvent, "isComposing" | "keyCode">>;

const ignoredKeys = new Set([
  "Control",
  "Shift",
  "Alt",
  "Meta",
  "AltGraph",
  "OS",
  "Dead",
  "Process",
  "Unidentified",
  "CapsLock",
  "NumLock",
  "ScrollLock",
]);

const codeSymbols: Record<string, string> = {
  Slash: "/",
  Backslash: "\\",
  BracketLeft: "[",
  BracketRight: "]",
  Equal: "=",
  Minus: "-",
  Comma: ",",
  Period: ".",
  Semicolon: ";",
  Quote: "'",
  Backquote: "`",
};

const shiftedSymbols: Record<string, string> = { "+": "=", _: "-" };

/**
 * Whether AltGr is down. Some systems report it as Ctrl and Alt together, and a person who types a
 * backslash or an accented letter with it must not set off a shortcut.
 */
let altGraphDown = false;

export function isAltGraphDown(): boolean {
  return altGraphDown;
}

/** Begins to follow the AltGr key; the answer ends that. */
export function watchAltGraph(target: EventTarget): () => void {
  const onDown = (event: Event) => {
    if ((event as KeyboardEvent).key === "AltGraph") altGraphDown = true;
  };
  const onUp = (event: Event) => {
    if ((event as KeyboardEvent).key === "AltGraph") altGraphDown = false;
  };
  const forget = () => {
    altGraphDown = false;
  };
  target.addEventListener("keydown", onDown, true);
  target.addEventListener("keyup", onUp, true);
  target.addEventListener("blur", forget);
  return () => {
    forget();
    target.removeEventListener("keydown", onDown, true);
    target.removeEventListener("keyup", onUp, true);
    target.removeEventListener("blur", forget);
  };
}

if (typeof window !== "undefined") watchAltGraph(window);

/** Whether a key belongs to an input method that is composing text; such keys trigger nothing. */
export function isImeKey(event: Partial<Pick<KeyboardEvent, "isComposing" | "keyCode">>): boolean {
  return event.isComposing === true || event.keyCode === 229;
}

function physicalKey(code: string): string | undefined {
  const match = /^(?:Key([A-Z])|(?:Digit|Numpad)(\d))$/.exec(code);
  return match?.[1] ?? match?.[2] ?? codeSymbols[code];
}

/**
 * The combinations that a key event produces: none, one, or two where a keyboard types a symbol
 * with Shift that others have on a key of its own.
 */
export function eventCombos(event: KeyPress): string[] {
  if (ignoredKeys.has(event.key) || isImeKey(event) || altGraphDown) return [];
  const held = [event.ctrlKey || event.metaKey ? "Mod" : "", event.altKey ? "Alt" : ""].filter(Boolean);
  const combo = (key: string, withShift: boolean) =>
    [...held, ...(withShift ? ["Shift"] : []), key].join("+");

  if (event.key === " ") return [combo("Space", event.shiftKey)];
  // Some keyboards type several letters with one key, as Arabic ones do with the key of B. All names are longer words.
  const letter = /^[A-Z]/.test(event.key) ? undefined : /^Key([A-Z])$/.exec(event.code)?.[1];
  if (event.key.length > 1) return [combo(letter ?? event.key, event.shiftKey)];
  if (/^[a-z]$/i.test(event.key)) return [combo(event.key.toUpperCase(), event.shiftKey)];

  const physical = physicalKey(event.code);
  const typed = shiftedSymbols[event.key] ?? event.key;
  const printable = /^[!-~]$/.test(typed) ? typed : undefined;
  if (!event.shiftKey) return [combo(printable ?? physical ?? typed, false)];
  return [...(physical ? [combo(physical, true)] : []), ...(printable ? [combo(printable, false)] : [])];
}

/** Whether a key is pressed without Ctrl, Cmd or Alt, with which it belongs to a shortcut. */
export function isPlainKey(event: Pick<KeyPress, "ctrlKey" | "metaKey" | "altKey">): boolean {
  return !event.ctrlKey && !event.metaKey && !event.altKey;
}

/** The letter of a key in lower case, whatever the keyboard's layout types; else the key's name. */
export function keyLetter(event: Pick<KeyPress, "key" | "code">): string {
  if (/^[a-z]$/i.test(event.key)) return event.key.toLowerCase();
  const letter = /^Key([A-Z])$/.exec(event.code)?.[1];
  return (letter ?? event.key).toLowerCase();
}
