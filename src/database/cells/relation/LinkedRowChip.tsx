import { ArrowUpRight } from "lucide-react";
import { OwnText } from "../OwnText.tsx";

/** The title of a row that a relation leads to. */
export function LinkedRowChip({ title }: { title: string | undefined }) {
  return (
    <span className="cell-chip">
      <ArrowUpRight size={13} />
      <OwnText text={title} />
    </span>
  );
}
