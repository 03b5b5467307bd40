import { useEffectEvent, useLayoutEffect, useState } from "react";
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import type { ModuleAnswer } from "../../../database/engine/modules/moduleResult.ts";
import { resolveModule } from "../../../database/engine/modules/resolveModule.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import type { AddonBlockProps, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { takeTurn } from "./turns.ts";

interface Question {
  config: ModuleConfig;
  notes: WorkspaceSnapshot | null;
  now: Date;
  blockId: string;
  record: AddonBlockProps["record"];
}

/** What a tile shows, with the configuration that it was worked out for. */
export interface AnsweredModule extends ModuleAnswer {
  config: ModuleConfig;
}

/** The tiles that were worked out before: of their rows only those are read again that changed. */
const knownTiles = new Set<string>();

/** What a tile shows of the notes: null until it was worked out for the first time, and then always the last. */
export function useModuleAnswer(question: Question): AnsweredModule | null {
  const { config, notes, now, blockId, record } = question;
  const [answered, setAnswered] = useState<AnsweredModule | null>(null);
  const answer = useEffectEvent(() => {
    if (!notes) return;
    try {
      knownTiles.add(blockId);
      const place = { seed: blockId, record };
      const next = { ...resolveModule(config, notes, now, place), config };
      setAnswered((last) => (isSame(last, next) ? last : next));
    } catch (error) {
      // The frame around the block shows it; the other tiles go on.
      setAnswered(() => {
        throw error;
      });
    }
  });
  const [day, rowId] = [formatLocalDay(now), record?.rowId];
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may lead to another answer
  useLayoutEffect(
    () => takeTurn(() => answer(), !knownTiles.has(blockId)),
    [config, notes, day, blockId, rowId],
  );
  return answered;
}

const isSame = (one: AnsweredModule | null, other: AnsweredModule): boolean =>
  one?.config === other.config &&
  one.result === other.result &&
  one.problem?.kind === other.problem?.kind &&
  one.note === other.note;
