/** Texts that are written into new records: properties, options, starter pages and templates. */
export const modelTexts: Record<string, string> = {
  Today: "اليوم",
  Tomorrow: "غدًا",
  Yesterday: "أمس",
};
