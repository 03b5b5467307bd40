import type { ColorName } from "../../model/colors.ts";
import { Tag } from "../../ui/Tag.tsx";

/** One option of a property in its colour. */
export function TagChip({ name, color }: { name: string; color: ColorName }) {
  return <Tag color={color}>{name}</Tag>;
}
