import type { ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import type { AddonContext, GalleryItem } from "../../api/addonApi.ts";

type Described = Pick<AddonContext, "manifest">;

export const galleryItems = ({ manifest }: Described): readonly GalleryItem[] =>
  manifest.contributes.gallery ?? [];

export const galleryItem = (context: Described, kind: ModuleKind): GalleryItem | undefined =>
  galleryItems(context).find(({ id }) => id === kind);

/** What a kind is called in English, as it stands in texts that are stored. */
export const kindLabel = (context: Described, kind: ModuleKind): string =>
  galleryItem(context, kind)?.label ?? kind;
