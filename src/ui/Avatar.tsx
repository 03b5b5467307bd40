import { inlineColors } from "../model/colors.ts";
import { personAvatar, pictureAddress } from "../model/people.ts";
import "./avatar.css";

/** The colour of a person, the same wherever they appear. */
export function personColor(id: string) {
  let sum = 0;
  for (const char of id) sum = (sum * 31 + char.charCodeAt(0)) % 9973;
  // Gray would look like nobody.
  return inlineColors[1 + (sum % (inlineColors.length - 1))] ?? "blue";
}

/** The first letters of the first and last word. */
function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).filter(Boolean);
  const letters = [words[0], words.length > 1 ? words.at(-1) : undefined].map(
    (word) => Array.from(word ?? "")[0] ?? "",
  );
  return letters.join("").toUpperCase() || "?";
}

export interface AvatarProps {
  id: string;
  name: string;
  size?: number;
  photo?: string | null;
}

/** A person's picture, or their initials in their colour. */
export function Avatar({ id, name, size = 26, photo }: AvatarProps) {
  const picture = photo ?? personAvatar(id);
  if (picture) {
    return (
      <img
        className="avatar"
        src={pictureAddress(picture)}
        width={size}
        height={size}
        alt=""
        data-tip={name}
        translate="no"
      />
    );
  }
  return (
    <span
      className="avatar"
      data-color={personColor(id)}
      data-tip={name}
      translate="no"
      style={{ width: size, height: size, fontSize: Math.round(size * 0.42) }}
    >
      {initialsOf(name)}
    </span>
  );
}
