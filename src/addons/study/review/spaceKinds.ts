import type { SpaceKind } from "../cards/spaceData.ts";

export interface SpaceKindInfo {
  kind: SpaceKind;
  icon: string;
  label: string;
  hint: string;
  /** The title of the first note below a new space. */
  firstNote?: string;
}

export const spaceKinds: readonly SpaceKindInfo[] = [
  { kind: "course", icon: "🎓", label: "Course", hint: "A subject you're studying", firstNote: "Lesson 1" },
  { kind: "book", icon: "📖", label: "Book", hint: "Ideas and quotes worth keeping", firstNote: "Chapter 1" },
  {
    kind: "skill",
    icon: "🎯",
    label: "Skill",
    hint: "A language, an instrument, a craft",
    firstNote: "Drills",
  },
  { kind: "collection", icon: "💎", label: "Collection", hint: "Valuable notes to remember" },
];

/** Data that was written elsewhere may know other kinds. */
export const spaceKindOf = (kind: SpaceKind): SpaceKindInfo =>
  spaceKinds.find((one) => one.kind === kind) ?? (spaceKinds[0] as SpaceKindInfo);
