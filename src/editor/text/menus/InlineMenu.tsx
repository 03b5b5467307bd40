/*
 * Draws the menu for an open trigger and carries out what is picked in it. The options are worked
 * out again on each render from the query, the pages and the databases. Keys arrive through the
 * surface's menuKeys, as the focus stays in the text while the list is shown. A pick replaces the
 * typed range with a token, swaps the list for a date panel, or asks for a subpage.
 */
import { use, useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import { queueMentionNotification } from "../../../cloud/notifications/outbox.ts";
import { requestNotificationPermission } from "../../../cloud/notifications/permission.ts";
import type { DatabaseEntry } from "../../../model/databaseIndex.ts";
import { parseMentionChip } from "../../../model/text/mentionChips.ts";
import { UnlockNotesContext, useBlockPlace, useDatabaseIndex } from "../../../seams/workspaceContexts.ts";
import type { TextSurface } from "../surface/TextSurface.ts";
import { MentionMenu, optionElementId } from "./MentionMenu.tsx";
import {
  firstChoice,
  type MenuOption,
  mentionOptions,
  pageLinkOptions,
  recordOptions,
} from "./menuOptions.tsx";
import type { OpenTrigger } from "./TriggerWatch.ts";

function menuOptions(
  surface: TextSurface,
  trigger: OpenTrigger,
  databases: readonly DatabaseEntry[],
): MenuOption[] {
  const { kind, query } = trigger;
  const { pages = {}, onCreateSubpage } = surface.props;
  if (kind === "page") return pageLinkOptions(query, pages, onCreateSubpage !== undefined);
  return [
    ...mentionOptions(query),
    ...pageLinkOptions(query, pages, false),
    ...recordOptions(query, databases),
  ];
}

/** The menu that "@", "+" or "[[" opened in a text; it is drawn only while it has something to offer. */
export function InlineMenu({ surface, trigger }: { surface: TextSurface; trigger: OpenTrigger }) {
  const allDatabases = useDatabaseIndex();
  const isHiding = use(UnlockNotesContext) !== null;
  // Locked databases are dropped while the unlock context holds a value, so that the titles of
  // their records don't appear among the options.
  const databases = [...allDatabases.values()].filter(({ isLocked }) => !(isLocked && isHiding));
  const blockPlace = useBlockPlace();
  const [chosen, setChosen] = useState<{ start: number; index: number } | null>(null);
  const [picking, setPicking] = useState<"date" | "remind" | false>(false);
  const { query, start, place } = trigger;
  const options = menuOptions(surface, trigger, databases);
  // A choice counts only for the trigger start it was made at. If index 4 was chosen and the query
  // then leaves two options, the index becomes 1; an empty list gives -1.
  const index =
    chosen?.start === start ? Math.min(chosen.index, options.length - 1) : firstChoice(options, query);

  // A space without any match means that the person has gone on writing. Without a space the
  // trigger stays open, so deleting a letter can bring options back.
  const isOver = options.length === 0 && query.includes(" ");
  useEffect(() => {
    if (isOver) surface.triggers.close();
  }, [isOver, surface]);

  /** Puts a mention and a space in place of what was typed. */
  const insertMenuToken = (token: string, userId?: string) => {
    // Both halves are cut before the trigger closes, because closing releases the place that holds
    // their offsets.
    const before = `${surface.text.slice(0, place.start)}${token} `;
    const after = surface.text.slice(place.end);
    surface.triggers.close();
    surface.element.focus();
    surface.change(before + after, before.length);
    surface.typing.offerSpace();

    // The token is parsed again because the nonce for the notification's key is found only inside
    // it.
    const chip = parseMentionChip(token);
    const isReminder = chip?.kind === "remind" || (chip?.kind === "date" && chip.value.remind !== undefined);
    if (isReminder) void requestNotificationPermission();
    if (chip?.kind !== "user" || !userId || !blockPlace) return;
    const { id } = surface.props.block;
    queueMentionNotification({
      kind: "mention",
      userIds: [userId],
      pageId: blockPlace.pageId,
      blockId: blockPlace.databaseId ?? id,
      rowId: blockPlace.rowId,
      key: `mention:${id}:${chip.nonce}`,
    });
  };

  const pickMenuOption = (option: MenuOption) => {
    const picked = option.pick();
    if (picked === "picker") setPicking("remind");
    else if (picked === "picker-date") setPicking("date");
    else if (picked === "new-page") {
      const rest = surface.text.slice(0, place.start) + surface.text.slice(place.end);
      surface.triggers.close();
      surface.props.onCreateSubpage?.(query.trim(), rest);
    } else insertMenuToken(picked.token, option.userId);
  };

  const close = () => {
    // Passing true keeps the place as dismissed, so typing on after the same trigger doesn't open
    // the menu again.
    surface.triggers.close(true);
    surface.select(place.end);
  };

  // Answers whether the key was used; false leaves it to the text, as with Enter when no option is
  // chosen.
  const takeKey = useEffectEvent((key: string): boolean => {
    if (picking) return false;
    if (key === "ArrowDown" || key === "ArrowUp") {
      const step = key === "ArrowDown" ? 1 : -1;
      const count = options.length;
      // The arrows wrap: down from 4 of 5 gives (4 + 1 + 5) % 5 = 0. Up from -1 needs its own
      // case, since the formula would give 3 instead of the last index, 4.
      if (count > 0)
        setChosen({ start, index: index < 0 && step < 0 ? count - 1 : (index + step + count) % count });
      return true;
    }
    if (key === "Escape") {
      close();
      return true;
    }
    const option = options[index];
    if ((key !== "Enter" && key !== "Tab") || !option) return false;
    pickMenuOption(option);
    return true;
  });
  // Set once for each surface; the effect event still sees the options and index of the latest
  // render.
  useLayoutEffect(() => {
    surface.menuKeys = (key) => takeKey(key);
    return () => {
      surface.menuKeys = null;
    };
  }, [surface]);

  // The text keeps the focus: it says which option is chosen.
  const chosenOption = options[index];
  const chosenId = chosenOption && !picking ? optionElementId(chosenOption) : null;
  useEffect(() => {
    if (!surface.isOnScreen || !chosenId) return;
    const { element } = surface;
    element.setAttribute("aria-activedescendant", chosenId);
    return () => element.removeAttribute("aria-activedescendant");
  }, [surface, chosenId]);

  if (options.length === 0 && !picking) return null;
  return (
    <MentionMenu
      rect={trigger.rect}
      options={options}
      index={index}
      picking={picking}
      onHover={(at) => setChosen({ start, index: at })}
      onPick={pickMenuOption}
      onPickTime={(token) => insertMenuToken(token)}
      onClose={close}
    />
  );
}
