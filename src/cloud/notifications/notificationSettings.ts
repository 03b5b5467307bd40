import { readLocalRecord } from "../../store/device/localEntries.ts";
import type { NotificationKind } from "./centreState.ts";

/** What pops up on this device. The inbox gets everything all the same. */
export interface NotificationSettings {
  enabled: boolean;
  kinds: Record<NotificationKind, boolean>;
  /** "default" is the system's own sound. */
  sound: "default" | "none" | "custom";
  /** The chosen sound file as a data URL, and its name. */
  customSound?: string;
  customSoundName?: string;
}

const storageKey = "norvi.notifications";

const defaults: NotificationSettings = {
  enabled: true,
  kinds: { reminder: true, mention: true, assign: true },
  sound: "default",
};

/** The largest sound file that is kept, in bytes. */
export const maxSoundFileBytes = 1_000_000;

/** The kinds in the order of the settings. */
export const notificationKindOptions: readonly { kind: NotificationKind; label: string; hint: string }[] = [
  {
    kind: "reminder",
    label: "Reminders",
    hint: "When a reminder you set on a date comes due",
  },
  { kind: "mention", label: "Mentions", hint: "When someone @mentions you on a page" },
  { kind: "assign", label: "Assignments", hint: "When someone assigns you to a task or row" },
];

export function readNotificationSettings(): NotificationSettings {
  const stored: Partial<NotificationSettings> = readLocalRecord(storageKey);
  return { ...defaults, ...stored, kinds: { ...defaults.kinds, ...stored.kinds } };
}

/** Throws when the browser has no room for it: the sound may be large. */
export function storeNotificationSettings(settings: NotificationSettings): void {
  localStorage.setItem(storageKey, JSON.stringify(settings));
}

export function isAnnounced(kind: NotificationKind, settings = readNotificationSettings()): boolean {
  return settings.enabled && settings.kinds[kind];
}
