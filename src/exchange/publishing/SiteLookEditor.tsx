/*
 * Lets someone choose theme, font, sizes, colors and buttons of a published site and shows a small
 * sample of the result. The look itself belongs to the parent: each control hands a complete new
 * look to onChange, and the rows, the colors and the sample are drawn again from what comes back.
 * Only whether the section is open is kept here. An empty accent stands for the theme's own color,
 * which accentOf looks up.
 */
import { AlignCenter, AlignLeft, AlignRight, ChevronRight } from "lucide-react";
import { type CSSProperties, useId, useState } from "react";
import type { SiteLook } from "../../api/contract/sharing.ts";
import { Button } from "../../ui/Button.tsx";
import { type ChoiceOption, SegmentedChoice } from "../../ui/fields/Choice.tsx";
import {
  buttonTextColor,
  siteAccentColors,
  siteButtonRadii,
  siteColors,
  siteFontStacks,
  siteTextSizes,
} from "./siteLook.ts";
import { defaultSiteLook } from "./sites.ts";

/** The choices of each field, in the order in which they are offered. */
const themes: ChoiceOption<SiteLook["theme"]>[] = [
  { value: "auto", label: "Auto" },
  { value: "light", label: "Light" },
  { value: "dark", label: "Dark" },
];
/**
 * The type refuses a value that SiteLook does not know. It does not notice when a value of
 * SiteLook has no entry here, so a new font has to be added by hand. The same goes for the other
 * lists.
 */
const fonts: ChoiceOption<SiteLook["font"]>[] = [
  { value: "sans", label: "Sans" },
  { value: "serif", label: "Serif" },
  { value: "rounded", label: "Rounded" },
  { value: "mono", label: "Mono" },
];
const sizes: ChoiceOption<SiteLook["size"]>[] = [
  { value: "small", label: "Small" },
  { value: "medium", label: "Medium" },
  { value: "large", label: "Large" },
];
const alignments: ChoiceOption<SiteLook["align"]>[] = [
  { value: "start", label: "Align start", icon: AlignLeft },
  { value: "center", label: "Align center", icon: AlignCenter },
  { value: "end", label: "Align end", icon: AlignRight },
];
const shapes: ChoiceOption<SiteLook["buttonShape"]>[] = [
  { value: "rounded", label: "Rounded" },
  { value: "pill", label: "Pill" },
  { value: "square", label: "Square" },
];
const styles: ChoiceOption<SiteLook["buttonStyle"]>[] = [
  { value: "filled", label: "Filled" },
  { value: "outline", label: "Outline" },
];

interface LookProps {
  /**
   * Never changed in place; onChange receives a copy with one field replaced, or a fresh default.
   */
  look: SiteLook;
  onChange(look: SiteLook): void;
}

/** How a site looks, with a sample of it. */
export function SiteLookEditor({ look, onChange }: LookProps) {
  // Folding the section removes the controls but loses no choice, since the look is held by the
  // parent.
  const [isOpen, setOpen] = useState(false);
  // A plain function that is called, not a component. A component defined in here would be a new
  // type on each render, and React would rebuild its controls and drop their focus. Field ties the
  // options to the chosen field, so fonts cannot be offered for the theme. The visible label is
  // hidden from screen readers because the choice carries the same one.
  const row = <Field extends keyof SiteLook>(
    label: string,
    field: Field,
    options: ChoiceOption<SiteLook[Field] & string>[],
  ) => (
    <div className="look-row">
      <span aria-hidden="true">{label}</span>
      <SegmentedChoice
        label={label}
        value={look[field]}
        options={options}
        onChange={(value) => onChange({ ...look, [field]: value })}
      />
    </div>
  );
  return (
    <section className="site-look">
      <button
        type="button"
        className="site-look-head"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronRight size={14} className={isOpen ? undefined : "points-along"} aria-hidden="true" />
        Look
      </button>
      {isOpen && (
        <>
          {row("Theme", "theme", themes)}
          {look.theme === "auto" && <p className="form-note">Follows the reader's device</p>}
          {row("Font", "font", fonts)}
          {row("Text size", "size", sizes)}
          {row("Alignment", "align", alignments)}
          {row("Buttons", "buttonShape", shapes)}
          {row("Button style", "buttonStyle", styles)}
          <AccentRow look={look} onChange={onChange} />
          <LookSample look={look} />
          <Button variant="quiet" onClick={() => onChange(defaultSiteLook())}>
            Match the Ruvel page
          </Button>
        </>
      )}
    </section>
  );
}

function AccentRow({ look, onChange }: LookProps) {
  // Radio buttons with one name exclude each other, so the name has to be unique to this editor on
  // the page.
  const name = useId();
  // True when the accent is none of the offered colors; then no radio button is checked and the
  // color input is marked instead.
  const isCustom = !siteAccentColors.some((color) => color === look.accent);
  // A color input cannot be empty and would show black, so it gets the theme's accent when none is
  // chosen.
  const shownAccent = look.accent || accentOf(look);
  return (
    <div className="look-row look-colors" role="radiogroup" aria-label="Color">
      <span aria-hidden="true">Color</span>
      {siteAccentColors.map((color) => (
        <label key={color} style={{ "--swatch": color || siteColors.light.accent } as CSSProperties}>
          <input
            type="radio"
            className="only-read-aloud"
            name={name}
            aria-label={color || "Ruvel green"}
            checked={color === look.accent}
            onChange={() => onChange({ ...look, accent: color })}
          />
        </label>
      ))}
      <input
        type="color"
        aria-label="Custom color"
        data-selected={isCustom || undefined}
        value={shownAccent}
        onChange={(event) => onChange({ ...look, accent: event.target.value })}
      />
    </div>
  );
}

/**
 * "auto" counts as light here, so the sample shows the light colors even where a reader's device
 * would choose dark.
 */
const themeOf = ({ theme }: SiteLook) => (theme === "dark" ? "dark" : "light");
const accentOf = (look: SiteLook) => siteColors[themeOf(look)].accent;

function LookSample({ look }: { look: SiteLook }) {
  const theme = themeOf(look);
  const { background, ink } = siteColors[theme];
  const accent = look.accent || accentOf(look);
  // The border is drawn for both button styles, so switching between filled and outline does not
  // change the button's size.
  const isFilled = look.buttonStyle === "filled";
  // The text is three pixels smaller than on the site. The button's text color is worked out from
  // the accent as stored, which may be empty, together with the theme, while border and fill use
  // the resolved accent.
  return (
    <div
      className="look-sample"
      translate="no"
      dir="auto"
      style={{
        background,
        color: ink,
        // Here the Latin letters of this font go by another name than on a site.
        fontFamily: look.font === "sans" ? "var(--font)" : siteFontStacks[look.font],
        fontSize: siteTextSizes[look.size] - 3,
        textAlign: look.align,
      }}
    >
      <strong>Aa</strong>
      <p>The quick brown fox jumps over the lazy dog.</p>
      <span
        style={{
          borderRadius: siteButtonRadii[look.buttonShape],
          border: `2px solid ${accent}`,
          background: isFilled ? accent : "none",
          color: isFilled ? buttonTextColor(look.accent, theme) : accent,
        }}
      >
        Button
      </span>
    </div>
  );
}
