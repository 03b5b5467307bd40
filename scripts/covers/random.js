/** Numbers that come out the same for the same text, so that a picture never changes by itself. */
export function createRandom(seed) {
  let state = 2166136261;
  // An FNV-1a hash folds the text into 32 bits; Math.imul keeps the product exact where a plain
  // one would lose its low bits.
  for (const character of seed) state = Math.imul(state ^ character.charCodeAt(0), 16777619);
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by 0 makes the number unsigned, so the result is at least 0 and below 1. `pick`
    // relies on that to stay within its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
  return {
    next,
    range: (low, high) => low + (high - low) * next(),
    pick: (items) => items[Math.floor(next() * items.length)],
    /** Near 0, seldom beyond 1. */
    spread: () => next() + next() + next() - 1.5,
  };
}

/** Smooth noise over the plane, from -1 to 1. */
export function createNoise(random) {
  const size = 256;
  const order = Array.from({ length: size }, (_, index) => index);
  // A Fisher-Yates shuffle; with last + 1 an entry may also keep its place.
  for (let last = size - 1; last > 0; last--) {
    const other = Math.floor(random.next() * (last + 1));
    [order[last], order[other]] = [order[other], order[last]];
  }
  // Doubled because two indexes up to 255 are added, which gives at most 510.
  const table = new Uint8Array([...order, ...order]);
  const slopes = Array.from({ length: size }, () => {
    const angle = random.next() * Math.PI * 2;
    return [Math.cos(angle), Math.sin(angle)];
  });
  const corner = (ix, iy, dx, dy) => {
    // The mask also wraps negative cells, -1 to 255, so the pattern repeats every 256.
    const slope = slopes[table[table[ix & 255] + (iy & 255)]];
    return slope[0] * dx + slope[1] * dy;
  };
  // Level at 0 and 1, so neighbouring cells meet without a crease.
  const ease = (t) => t * t * t * (t * (t * 6 - 15) + 10);

  const noise = (x, y) => {
    const ix = Math.floor(x);
    const iy = Math.floor(y);
    const dx = x - ix;
    const dy = y - iy;
    const u = ease(dx);
    const top = corner(ix, iy, dx, dy) * (1 - u) + corner(ix + 1, iy, dx - 1, dy) * u;
    const bottom = corner(ix, iy + 1, dx, dy - 1) * (1 - u) + corner(ix + 1, iy + 1, dx - 1, dy - 1) * u;
    return (top + (bottom - top) * ease(dy)) * 1.5;
  };

  /** Layers of finer and finer noise, as in clouds and rocks. */
  const fractal = (x, y, octaves = 5) => {
    let sum = 0;
    let weight = 0.5;
    for (let octave = 0; octave < octaves; octave++) {
      sum += noise(x, y) * weight;
      // Noise is 0 at whole coordinates; the uneven factor and the offsets keep those zeros from
      // coinciding in all layers.
      x = x * 2.03 + 17.7;
      y = y * 2.03 - 9.1;
      weight /= 2;
    }
    return sum;
  };
  return { noise, fractal };
}
