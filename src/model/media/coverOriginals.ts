/**
 * Built-in covers whose picture is the museum's own, with the artist as the museum credits the work.
 * Written by `node scripts/covers/originals.mjs`; every other cover is drawn by scripts/covers/.
 */
export const coverOriginals: Record<string, { artist: string }> = {};
