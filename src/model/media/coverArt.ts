import type { MediaRef } from "../records.ts";
import coverOriginals from "./coverOriginals.json" with { type: "json" };
import { coverArtRef, isCoverArtRef } from "./mediaRefs.ts";

/** A picture that comes with the interface, named after an artwork that is free for everyone. */
export interface CoverArt {
  /** Stands in documents: never change one. */
  id: string;
  title: string;
  date: string;
  /** Empty for works without a named maker, and unless the picture is the original. */
  artist: string;
  /** The artwork's page at its museum. */
  url: string;
  /** False for a picture of our own: then neither artist nor museum may be credited with it. */
  isOriginal: boolean;
}

/** Covers that scripts/covers/originals.mjs has replaced with the museum's pictures, and their artists. */
const originals: Record<string, { artist: string } | undefined> = coverOriginals;

/** Ids, titles and dates in the order in which covers are offered. */
const works: [id: string, title: string, date: string][] = [
  [
    "met-39799-under-the-wave-off-kanagawa-or-the-great",
    "Under the Wave off Kanagawa (Kanagawa oki nami ura)",
    "ca. 1830–32",
  ],
  ["met-435809-the-harvesters", "The Harvesters", "1565"],
  ["met-437299-jalais-hill-pontoise", "Jalais Hill, Pontoise", "1867"],
  ["met-438816-the-forest-in-winter-at-sunset", "The Forest in Winter at Sunset", "ca. 1846–67"],
  ["met-44696-gibbons-in-a-landscape", "Gibbons in a Landscape", "ca. 1570"],
  ["met-455082-garden-gathering", "Garden Gathering", "1640–50"],
  ["met-447510-mamluk-carpet", "Mamluk Carpet", "early 16th century"],
  ["met-453054-floral-tent-panel", "Floral Tent Panel", "ca. 1635"],
  ["met-449211-panel", "Panel", "second half 8th century"],
  [
    "met-36011-first-half-of-ten-thousand-li-of-the-yan",
    "First half of Ten Thousand Li of the Yangzi River",
    "late 15th century",
  ],
  [
    "met-670983-amusements-in-kyoto-in-the-four-seasons",
    "Amusements in Kyoto in the Four Seasons",
    "late 1770s–early 1780s",
  ],
  ["met-904034-landscape-after-ni-zan", "Landscape after Ni Zan", "1843"],
  ["met-45756-ink-bamboo", "Ink bamboo", "early 16th century"],
  ["met-671033-landscape", "Landscape", "17th century"],
  ["met-57312-landscape", "Landscape", "probably 17th century"],
  ["met-437659-view-of-the-seine", "View of the Seine", "1882–83"],
  ["met-435878-mont-sainte-victoire", "Mont Sainte-Victoire", "ca. 1902–6"],
  [
    "met-435872-the-gulf-of-marseille-seen-from-lestaque",
    "The Gulf of Marseille Seen from L'Estaque",
    "ca. 1885",
  ],
  ["met-435866-apples", "Apples", "1878–79"],
  ["met-436524-sunflowers", "Sunflowers", "1887"],
  ["met-435986-view-of-lormes", "View of Lormes", "early 1840s"],
  ["met-435988-ville-davray", "Ville-d'Avray", "1870"],
  ["met-10150-merced-river-yosemite-valley", "Merced River, Yosemite Valley", "1866"],
  ["met-10154-the-rocky-mountains-landers-peak", "The Rocky Mountains, Lander's Peak", "1863"],
  ["met-10481-heart-of-the-andes", "Heart of the Andes", "1859"],
  ["met-10480-the-aegean-sea", "The Aegean Sea", "ca. 1877"],
  ["met-10501-view-on-the-catskill-early-autumn", "View on the Catskill—Early Autumn", "1836–37"],
  [
    "met-11329-twilight-on-the-sound-darien-connecticut",
    "Twilight on the Sound, Darien, Connecticut",
    "1872",
  ],
  ["met-11321-the-sea", "The Sea", "1872"],
  ["met-11050-approaching-thunder-storm", "Approaching Thunder Storm", "1859"],
  ["met-11053-newburyport-meadows", "Newburyport Meadows", "ca. 1876–81"],
  [
    "met-448412-loom-width-of-silk-velvet-with-pinecone",
    "Loom Width of Silk Velvet with 'Pinecone' Pattern",
    "16th century",
  ],
  [
    "met-452624-velvet-fragment-with-scrolling-floral-vi",
    "Velvet Fragment with Scrolling Floral Vine Design",
    "16th century",
  ],
  ["met-454566-fragment-of-a-cushion-cover", "Fragment of a Cushion Cover (Yastik)", "16th–17th century"],
  ["met-450465-hanging-with-a-medallion-carpet-design", "Hanging with a Medallion Carpet Design", "1628–58"],
  ["met-452005-tile", "Tile", "17th century"],
  ["met-11326-sunset-sky", "Sunset Sky", "1872"],
];

function describe([id, title, date]: (typeof works)[number]): CoverArt {
  const original = originals[id];
  const url = `https://www.metmuseum.org/art/collection/search/${id.split("-")[1]}`;
  return { id, title, date, artist: original?.artist ?? "", url, isOriginal: original !== undefined };
}

export const coverArtList: readonly CoverArt[] = works.map(describe);

/** Without the museum's pictures all covers are painted by Ruvel after them. */
export const hasOriginalArt = coverArtList.some((art) => art.isOriginal);

const artByRef = new Map(coverArtList.map((art) => [coverArtRef(art.id), art]));

export function findCoverArt(value: unknown): CoverArt | undefined {
  return isCoverArtRef(value) ? artByRef.get(value) : undefined;
}

/** Hands out covers in random order, each once before any comes again. */
export function coverArtPicker(random: () => number = Math.random): () => MediaRef | undefined {
  let pool: MediaRef[] = [];
  return () => {
    if (pool.length === 0) pool = shuffled([...artByRef.keys()], random);
    return pool.pop();
  };
}

function shuffled<Item>(items: Item[], random: () => number): Item[] {
  for (let last = items.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1));
    [items[last], items[other]] = [items[other] as Item, items[last] as Item];
  }
  return items;
}
