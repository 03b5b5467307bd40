import type { ModuleConfig } from "../../database/engine/modules/moduleConfig.ts";
import type {
  DueItem,
  ModuleResult,
  RecordCard,
  ResultOf,
} from "../../database/engine/modules/moduleResult.ts";
import type { MediaRef } from "../../model/records.ts";

/** What every tile is drawn from: a result, and the ways that lead on from it. */
export interface ModuleTileProps<Shape extends ModuleResult["shape"] = ModuleResult["shape"]> {
  result: ResultOf<Shape>;
  data: ModuleConfig;
  /** As new as the tile needs it: to the minute or to the day. */
  now: Date;
  label: string;
  /** Opens what the tile is about, or one of its items. */
  open(item?: DueItem): void;
  openPage(pageId: string): void;
  openRecord(record: RecordCard): void;
  /** The picture as a `data:` address. */
  resolveImage(reference: MediaRef): Promise<string>;
}
