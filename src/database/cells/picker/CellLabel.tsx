/**
 * Names the property of a cell for people who hear it; in a table they would hear the value alone. The cell is
 * labelled by this and by itself: cut off from sight, it would cost a long table more than its value.
 */
export function CellLabel({ id, name }: { id: string; name: string }) {
  return (
    <span id={id} hidden dir="auto" translate="no">
      {name}
    </span>
  );
}
