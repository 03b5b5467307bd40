/** Selecting and moving blocks, and the tools bar of touch devices. */
export const editorMoveTexts: Record<string, string> = {
  "Selected blocks": "الكتل المحددة",
  Cut: "قص",
  "The browser did not let Ruvel copy. Nothing was removed.": "لم يسمح المتصفح لـ Ruvel بالنسخ. لم يُحذف شيء.",
  "Block tools": "أدوات الكتلة",
  Indent: "زيادة المسافة البادئة",
  Outdent: "إنقاص المسافة البادئة",
  "Hide keyboard": "إخفاء لوحة المفاتيح",
  "1 block selected": "كتلة واحدة محددة",
  "{0} blocks selected": "عدد الكتل المحددة: {0}",
};
