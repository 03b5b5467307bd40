const markOf = (name: string) => (Array.from(name.trim())[0] ?? "R").toUpperCase();

/** The first letter of a workspace in a coloured square. */
export function WorkspaceMark({ name }: { name: string }) {
  return (
    <span className="workspace-mark" translate="no" aria-hidden="true">
      {markOf(name)}
    </span>
  );
}
