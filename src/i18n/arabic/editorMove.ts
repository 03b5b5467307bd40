/** Selecting and moving blocks, and the tools bar of touch devices. */
export const editorMoveTexts: Record<string, string> = {
  "Block tools": "أدوات الكتلة",
  Indent: "زيادة المسافة البادئة",
  Outdent: "إنقاص المسافة البادئة",
  "Hide keyboard": "إخفاء لوحة المفاتيح",
};
