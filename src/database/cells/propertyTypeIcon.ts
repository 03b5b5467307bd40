/*
 * Maps each type of property to a glyph, with the text glyph standing in for types that the table
 * lacks.
 */
import {
  ArrowUpRight,
  AtSign,
  Calendar,
  CircleChevronDown,
  CircleDashed,
  ClockFading,
  ClockPlus,
  Hash,
  IdCard,
  Link,
  MapPin,
  MousePointerClick,
  Paperclip,
  Phone,
  Sigma,
  SquareCheck,
  SquareFunction,
  Tags,
  Text,
  UserRoundPen,
  UserRoundPlus,
  Users,
} from "lucide-react";
import type { ColumnType } from "../../model/records.ts";

/**
 * Keyed by the whole union, so a type added there fails to compile until it has a glyph here.
 */
const icons: Record<ColumnType, typeof Text> = {
  text: Text,
  number: Hash,
  select: CircleChevronDown,
  multiselect: Tags,
  status: CircleDashed,
  date: Calendar,
  person: Users,
  files: Paperclip,
  checkbox: SquareCheck,
  url: Link,
  phone: Phone,
  email: AtSign,
  relation: ArrowUpRight,
  rollup: Sigma,
  formula: SquareFunction,
  button: MousePointerClick,
  id: IdCard,
  place: MapPin,
  created_time: ClockPlus,
  last_edited_time: ClockFading,
  created_by: UserRoundPlus,
  last_edited_by: UserRoundPen,
};

/** The glyph of a type of property. Other devices may know types that this one does not. */
export function propertyTypeIcon(type: ColumnType): typeof Text {
  // Asks for own keys only: a plain lookup of a name such as "constructor" would find what objects
  // inherit.
  return Object.hasOwn(icons, type) ? icons[type] : Text;
}
