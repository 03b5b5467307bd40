import type { RefObject } from "react";
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import type { DatabaseBlock } from "../../../model/records.ts";
import type { AddonBlockProps, AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";
import type { ConfigChange } from "../configChanges.ts";

/** What every setting of a tile is drawn from, and how it is changed: at once. */
export interface TileSettings {
  config: ModuleConfig;
  notes: WorkspaceSnapshot;
  record: AddonBlockProps["record"];
  change(change: ConfigChange): void;
}

export interface DatabaseSettings extends TileSettings {
  database: DatabaseBlock;
}

/** For what opens over a tile. */
export interface OpenSettings extends TileSettings {
  context: AddonContext;
  /** What the tile is called. */
  label: string;
  anchorRef: RefObject<HTMLElement | null>;
  onClose(): void;
}
