import { useEffect, useState } from "react";
import { drawnEmoji } from "./drawnEmoji.ts";

export interface Emoji {
  emoji: string;
  name: string;
  slug: string;
}

interface EmojiGroup {
  name: string;
  slug: string;
  emojis: Emoji[];
}

let loading: Promise<EmojiGroup[]> | null = null;

/** The Unicode list by groups, as far as this device draws it, fetched when it is first wanted. */
function loadEmojiGroups(): Promise<EmojiGroup[]> {
  loading ??= import("unicode-emoji-json/data-by-group.json").then(
    ({ default: groups }) => groups.map((group) => ({ ...group, emojis: drawnEmoji(group.emojis) })),
    (error) => {
      loading = null;
      throw error;
    },
  );
  return loading;
}

export function useEmojiGroups(): EmojiGroup[] {
  const [groups, setGroups] = useState<EmojiGroup[]>([]);
  useEffect(() => {
    let isShown = true;
    loadEmojiGroups().then(
      (loaded) => {
        if (isShown) setGroups(loaded);
      },
      // Without a connection only the recent ones are there.
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return groups;
}

export function findEmoji(groups: readonly EmojiGroup[], query: string): Emoji[] {
  const wanted = query.trim().toLowerCase();
  return groups
    .flatMap((group) => group.emojis)
    .filter(({ name, slug }) => name.toLowerCase().includes(wanted) || slug.includes(wanted));
}
