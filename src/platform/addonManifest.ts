/** The file `manifest.json` of an add-on, and its entry in a catalogue. Paths are relative to its folder. */
export interface AddonManifest {
  /** 3 to 40 of a-z, 0-9 and "-". */
  id: string;
  name: string;
  /** Three numbers: "1.4.0". */
  version: string;
  description: string;
  author: string;
  license?: string;
  homepage?: string;
  icon?: string;
  /** Published packages inside, with their versions. */
  upstream?: Record<string, string>;
  engines: {
    /** The oldest version of Ruvel that will do: ">=1.88.0". */
    norvi?: string;
    /** The version of the contract that the add-on was written for (`addons/api/addonApi.ts`). */
    addonApi: number;
  };
  platforms: ("desktop" | "web")[];
  /** The module that exports `Activate`. */
  main: string;
  styles?: string[];
  /** Written by the build: it needs parts of the interface, and comes with it. */
  usesHouse?: true;
  contributes: { blocks?: BlockContribution[]; gallery?: GalleryItem[] };
  /** Every file with its SHA-256, in hexadecimal, and its size. Nothing runs that is not as it says here. */
  files?: Record<string, { sha256: string; size: number }>;
  /** In bytes: all files, and those that are fetched only when needed. */
  size: { install: number; onDemand: number };
}

/** A kind of block in the slash menu. */
export interface BlockContribution {
  kind: string;
  label: string;
  description: string;
  /** Search words, separated by blanks. */
  keywords: string;
  icon?: string;
}

/** A module in the gallery. */
export interface GalleryItem {
  id: string;
  label: string;
  summary: string;
  /** What it needs from the workspace, in few words. */
  needs: string;
  /** In pixels. */
  minWidth: number;
  keywords: string;
}
