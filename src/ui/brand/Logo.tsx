/*
 * Draws the brand as inline SVG, either as the mark alone or as the mark followed by the outlines
 * of the other letters. Both drawings use the same path and dot, so a change to these shows in
 * both. Lines and letters take the text colour; the dot takes `--logo-accent`, or a green where
 * that is not set.
 */
import "./logo.css";

interface LogoProps {
  className?: string;
  /** Its name; a mark without one is an ornament. */
  title?: string;
}

/** The strokes of the mark: the letter, and the dot that is always there to begin with. */
const markLetter = "M30 104V50Q30 24 56 24H66A22 22 0 0 1 66 68H54L88 104";
/**
 * In the same units as the letter's path. The dot spans 87 to 109 across and 11 to 33 down, inside
 * the view box of the mark.
 */
const markDot = { cx: 98, cy: 22, r: 11 };

/** The mark alone. */
export function LogoMark({ className, title }: LogoProps) {
  // An empty title counts as none: the mark is then hidden from screen readers.
  return (
    <svg
      className={["logo-mark", className].filter(Boolean).join(" ")}
      viewBox="12 8 102 108"
      role="img"
      aria-label={title}
      aria-hidden={title ? undefined : true}
    >
      <path
        d={markLetter}
        fill="none"
        stroke="currentColor"
        strokeWidth="20"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <circle {...markDot} fill="var(--logo-accent, #2bb673)" />
    </svg>
  );
}

/** The letters behind the mark, which stands for the first. */
const letters = [
  "M105 0L105 -8.7L104.5 -8.7Q103.2 -4.8 99.8 -1.8Q96.4 1.2 89.9 1.2Q81.9 1.2 77.6 -4.2Q73.2 -9.5 73.2 -19.2L73.2 -52.2L86 -52.2L86 -20.5Q86 -15.1 88.1 -12.2Q90.2 -9.4 94.8 -9.4Q97.3 -9.4 99.7 -10.3Q102 -11.2 103.5 -13.1Q105 -14.9 105 -17.7L105 -52.2L117.8 -52.2L117.8 0Z",
  "M159 0L143.8 0L126.4 -52.2L139 -52.2L146.3 -29.7L151.4 -11.1L152.1 -11.1L157.2 -29.7L164.3 -52.2L176.5 -52.2Z",
  "M205.3 1.2Q197.6 1.2 192.1 -2.1Q186.6 -5.5 183.7 -11.7Q180.7 -17.8 180.7 -26.2Q180.7 -34.4 183.6 -40.6Q186.5 -46.7 191.9 -50.1Q197.3 -53.4 204.9 -53.4Q213.1 -53.4 218.4 -49.8Q223.6 -46.2 226.2 -40.2Q228.7 -34.3 228.7 -27.1L228.7 -22.9L194 -22.9L194 -21.6Q194 -16 197.2 -12.5Q200.4 -9 206.7 -9Q211.4 -9 214.5 -11.1Q217.6 -13.1 220 -16.1L226.9 -8.4Q223.7 -4.1 218.2 -1.5Q212.6 1.2 205.3 1.2ZM205.1 -43.8Q201.7 -43.8 199.2 -42.2Q196.7 -40.7 195.4 -38Q194 -35.2 194 -31.6L194 -30.8L215.4 -30.8L215.4 -31.7Q215.4 -35.4 214.2 -38.1Q213 -40.7 210.7 -42.2Q208.4 -43.8 205.1 -43.8Z",
  "M259.7 0L252.8 0Q246.3 0 243.2 -3.3Q240 -6.6 240 -12.6L240 -74L252.8 -74L252.8 -10.2L259.7 -10.2Z",
];

/** The whole word mark. */
export function Logo({ className, title = "Ruvel Note" }: LogoProps) {
  // The letters stand on y = 0 and rise into negative values, hence a view box that begins at -76.
  // The mark has its own coordinates and is scaled first, then moved: the dot's right end at 109
  // becomes 109 × 0.72 - 11.5, about 67, just short of the next letter at 73.2.
  return (
    <svg
      className={["logo", className].filter(Boolean).join(" ")}
      viewBox="0 -76 264 80"
      role="img"
      aria-label={title}
    >
      <g transform="translate(-11.5 -77.6) scale(0.72)">
        <path
          d={markLetter}
          fill="none"
          stroke="currentColor"
          strokeWidth="19"
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <circle {...markDot} fill="var(--logo-accent, #2bb673)" />
      </g>
      {letters.map((letter) => (
        <path key={letter} d={letter} fill="currentColor" />
      ))}
    </svg>
  );
}
