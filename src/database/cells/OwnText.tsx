/** A name that a person gave, or the word that stands for a missing one. */
export function OwnText({
  text,
  missing = "Untitled",
  className,
}: {
  text: string | undefined;
  missing?: "Untitled" | "Untitled database";
  className?: string;
}) {
  return (
    <span dir="auto" className={className} data-empty-title={text ? undefined : true}>
      {text || missing}
    </span>
  );
}
