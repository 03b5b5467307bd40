/** A page's title in a list; an interface word stands in for an empty one. */
export function PageName({ title, id, className }: { title: string; id?: string; className?: string }) {
  return (
    <span id={id} className={className} dir={title ? "auto" : undefined}>
      {title || "Untitled"}
    </span>
  );
}
