/*
 * Checks in a real browser that text colours stay readable on their grounds in both themes.
 * Colours are read from the live stylesheet as pixels, translucent ones are laid over what is
 * below them, and the contrast ratio of the result is measured. Pairs that fall short are gathered
 * by name and reported together at the end.
 */
import "./blockShell.css";
import { afterEach, expect, test } from "vitest";
import { colorPalette } from "../../model/colors.ts";

type Color = readonly [red: number, green: number, blue: number, alpha: number];

/**
 * One pixel is enough to turn a colour into numbers, and all readings share it.
 */
const pixel = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });

/**
 * Painting the colour and reading it back leaves the parsing of CSS notations to the browser. The
 * alpha byte is scaled to 0 to 1, while the other channels stay at 0 to 255.
 */
function readColor(text: string): Color {
  if (!pixel) throw new Error("This browser draws nothing");
  // Without clearing, a translucent colour would mix with the one read before it.
  pixel.clearRect(0, 0, 1, 1);
  pixel.fillStyle = text;
  pixel.fillRect(0, 0, 1, 1);
  const [red = 0, green = 0, blue = 0, alpha = 0] = pixel.getImageData(0, 0, 1, 1).data;
  return [red, green, blue, alpha / 255];
}

/**
 * Treats the lower colour as opaque: black at alpha 0.5 over white gives 127.5 in each channel.
 */
function lay(over: Color, below: Color): Color {
  const mix = (index: 0 | 1 | 2) => over[index] * over[3] + below[index] * (1 - over[3]);
  return [mix(0), mix(1), mix(2), 1];
}

/**
 * Undoes the sRGB curve for each channel before weighting, so black gives 0 and white gives 1.
 */
function brightness([red, green, blue]: Color): number {
  const linear = (value: number) => (value <= 10 ? value / 3294.6 : ((value / 255 + 0.055) / 1.055) ** 2.4);
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
}

/** From 1 (the same) to 21 (black on white). */
function contrast(text: Color, ground: Color): number {
  // Sorted by brightness, so light on dark and dark on light count alike: white on black is 1.05 /
  // 0.05 = 21.
  const [dark, light] = [brightness(lay(text, ground)), brightness(ground)].sort((a, b) => a - b);
  return ((light ?? 0) + 0.05) / ((dark ?? 0) + 0.05);
}

const root = document.documentElement;
const token = (name: string) => readColor(getComputedStyle(root).getPropertyValue(name));

afterEach(() => {
  delete root.dataset.theme;
  document.querySelector(".block-shell")?.remove();
});

test.each(["light", "dark"])("texts stand out against every ground of the %s theme", (theme) => {
  root.dataset.theme = theme;
  const faint: string[] = [];
  // Collects instead of failing at once, so a single run names every weak pair. A ratio of exactly
  // 4.5 passes.
  const check = (name: string, text: Color, ground: Color) => {
    const ratio = contrast(text, ground);
    if (ratio < 4.5) faint.push(`${name}: ${ratio.toFixed(2)}`);
  };
  for (const text of ["--text", "--text-secondary", "--text-muted", "--accent-text", "--danger"]) {
    for (const ground of ["--canvas", "--chrome", "--raised"]) {
      check(`${text} on ${ground}`, token(text), token(ground));
      check(`${text} on ${ground}, hovered`, token(text), lay(token("--hover"), token(ground)));
    }
  }
  check("buttons", token("--on-accent"), token("--accent"));

  // The block has to be in the document, or its computed style would be empty.
  const block = document.body.appendChild(document.createElement("div"));
  block.className = "block-shell";
  // Here undefined stands for a block without the attribute, so the defaults are paired with each
  // palette colour too.
  const colors = [undefined, ...colorPalette.map((color) => color.value)];
  for (const text of colors) {
    for (const ground of colors) {
      if (text) block.dataset.textColor = text;
      else delete block.dataset.textColor;
      if (ground) block.dataset.backgroundColor = ground;
      else delete block.dataset.backgroundColor;
      const { color, backgroundColor } = getComputedStyle(block);
      check(
        `${text} text on ${ground}`,
        readColor(color),
        lay(readColor(backgroundColor), token("--canvas")),
      );
    }
  }
  expect(faint).toEqual([]);
});
