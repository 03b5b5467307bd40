/**
 * The list with one item moved right before or behind another; null when there is nothing to move, so that
 * the order stays.
 */
export function moveById<Item extends { id: string }>(
  list: readonly Item[],
  id: string,
  targetId: string,
  after: boolean,
): Item[] | null {
  const moved = list.find((item) => item.id === id);
  const rest = list.filter((item) => item.id !== id);
  const target = rest.findIndex((item) => item.id === targetId);
  return moved && target !== -1 ? rest.toSpliced(target + (after ? 1 : 0), 0, moved) : null;
}
