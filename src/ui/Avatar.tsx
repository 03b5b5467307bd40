import type { CSSProperties } from "react";
import { personAvatar } from "../model/people.ts";
import { serverBaseUrl } from "../platform/serverAddress.ts";
import "./avatar.css";

/** The colour of a person, the same wherever they appear: one of twelve hues, in a pale and a strong shade. */
export function personColor(id: string) {
  let sum = 0;
  for (const char of id) sum = (sum * 31 + char.charCodeAt(0)) % 9973;
  const strength = sum % 24 < 12 ? "0%" : "32%";
  return {
    "data-color": "person",
    style: { "--h": (sum % 12) * 30 + 10, "--c": 0.12, "--strength": strength } as CSSProperties,
  };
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
        // The server names pictures by their path alone.
        src={picture.startsWith("/") ? serverBaseUrl() + picture : picture}
        width={size}
        height={size}
        alt=""
        data-tip={name}
        translate="no"
      />
    );
  }
  const { style, ...color } = personColor(id);
  return (
    <span
      className="avatar"
      {...color}
      data-tip={name}
      translate="no"
      style={{ ...style, width: size, height: size, fontSize: Math.round(size * 0.42) }}
    >
      {initialsOf(name)}
    </span>
  );
}
