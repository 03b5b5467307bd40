import { FileText } from "lucide-react";
import { isDataImageUrl, isFileRef } from "../model/media/mediaRefs.ts";
import { useMediaUrl } from "../store/files/fileStoreContext.ts";
import "./pageIcon.css";

/** Whether an icon is a picture rather than an emoji or a short text. */
export function isPictureIcon(icon: unknown): icon is string {
  return isDataImageUrl(icon) || isFileRef(icon);
}

const letters = typeof Intl.Segmenter === "function" ? new Intl.Segmenter() : null;

/** Others may have put a whole text in place of an emoji: more than two letters are shown by the first. */
function shortIcon(icon: string): string {
  if (icon.length < 3 || !letters) return icon;
  const [first, , third] = letters.segment(icon);
  return first && third ? first.segment : icon;
}

/** Letters and signs such as "▦" have no colours of their own: drawn like emoji they would be the darkest things around. */
const isSign = (icon: string) => !/\p{Emoji_Presentation}|\p{RI}|\uFE0F|\u20E3/u.test(icon);

/** Emoji are wider than their size says; every icon takes that room, so that the titles beside them align. */
const emojiWidth = 1.25;

interface PageIconProps {
  icon: string | undefined;
  /** In pixels. */
  size?: number;
}

/** The icon of a page as lists, links and menus show it. */
export function PageIcon({ icon, size = 16 }: PageIconProps) {
  if (isPictureIcon(icon)) return <PictureIcon icon={icon} size={size} />;
  if (!icon) {
    const style = { inlineSize: size * emojiWidth };
    return <FileText className="page-icon" size={size} strokeWidth={1.8} style={style} aria-hidden="true" />;
  }
  return (
    <span
      className="page-icon"
      data-sign={isSign(icon) || undefined}
      translate="no"
      aria-hidden="true"
      style={{ fontSize: size, inlineSize: size * emojiWidth }}
    >
      {shortIcon(icon)}
    </span>
  );
}

function PictureIcon({ icon, size }: { icon: string; size: number }) {
  const { url } = useMediaUrl(icon);
  const box = { inlineSize: size, blockSize: size };
  if (!url) return <span className="page-icon" style={box} />;
  return <img className="page-icon" src={url} alt="" draggable={false} style={box} />;
}
