/** The form in which titles, headers and values are compared. */
export function foldText(text: string): string {
  return text.trim().replace(/\s+/g, " ").toLocaleLowerCase();
}

/** The items of a cell that lists several. */
export function splitList(text: string): string[] {
  return text
    .split(",")
    .map((item) => item.trim())
    .filter((item) => item !== "");
}
