/** A block kind that an add-on brings. */
export interface BlockContribution {
  /** Unique within the add-on. */
  kind: string;
  label: string;
  description: string;
  /** Search words, separated by spaces. */
  keywords: string;
  /** Path of a picture drawn in the current text colour. */
  icon: string;
}

/** An entry that an add-on puts into the module gallery. */
export interface GalleryItem {
  id: string;
  label: string;
  summary: string;
  needs: string;
  minWidth: number;
  keywords: string;
}

/** What an add-on says of itself; the same record stands in catalogs. */
export interface AddonManifest {
  id: string;
  name: string;
  version: string;
  description: string;
  author: string;
  license?: string;
  homepage?: string;
  icon?: string;
  upstream?: Record<string, string>;
  engines: { norvi?: string; addonApi: number };
  platforms: ("desktop" | "web")[];
  main: string;
  styles?: string[];
  contributes: { blocks?: BlockContribution[]; gallery?: GalleryItem[] };
  files?: Record<string, { sha256: string; size: number }>;
  size: { install: number; onDemand: number };
}
