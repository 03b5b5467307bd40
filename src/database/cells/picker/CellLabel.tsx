/** Names the property of a cell for people who hear it; in a table they would hear the value alone. */
export function CellLabel({ name }: { name: string }) {
  return (
    <span className="only-read-aloud" dir="auto" translate="no">
      {name}
    </span>
  );
}
