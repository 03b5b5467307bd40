/** What lies from one id to another, in whichever order; nothing when one of them is not there. */
export function idsBetween(ids: readonly string[], a: string, b: string): readonly string[] {
  const places = [ids.indexOf(a), ids.indexOf(b)];
  const [first, last] = [Math.min(...places), Math.max(...places)];
  return first === -1 ? [] : ids.slice(first, last + 1);
}
