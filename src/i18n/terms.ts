/** What Ruvel calls a thing in Arabic. */
export interface Term {
  /** Its English name, in the singular. */
  thing: string;
  /** Its one Arabic word, and more than one of it. */
  word: string;
  /** The beginnings of words that it is not called by. For something else they may be right. */
  never: readonly string[];
}

const term = (thing: string, word: string, ...never: string[]): Term => ({ thing, word, never });

/**
 * One word for one thing, in the interface and in the guide: `npm run texts` looks for the others wherever the
 * English text names the thing.
 */
export const terms: readonly Term[] = [
  // The window
  term("tab", "لسان، ألسنة", "تبويب", "علامة تبويب"),
  term("rail", "شريط التنقل", "الشريط الجانبي", "شريط جانبي"),
  term("sidebar", "الشريط الجانبي", "القائمة الجانبية"),
  term("inbox", "صندوق الوارد", "وارد", "علبة الوارد"),
  term("trash", "سلة المحذوفات", "مهملات", "سلة المهملات"),
  term("shortcut", "اختصار، اختصارات"),
  term("theme", "السمة", "ثيم"),
  term("Zen", "وضع التركيز", "زن"),
  term("map of your page", "خريطة الصفحات", "خريطة صفحاتك"),
  term("add-on", "إضافة، إضافات", "ملحق", "امتداد"),

  // Pages
  term("subpage", "صفحة فرعية، صفحات فرعية", "صفحة تابعة", "صفحة ابنة"),
  term("template", "قالب، قوالب", "نموذج", "نماذج"),
  term("cover", "غلاف، أغلفة"),
  term("daily note", "ملاحظة يومية، ملاحظات يومية", "مذكرة"),
  term("comment", "تعليق، تعليقات"),
  term("caption", "وصف", "تعليق"),
  term("version", "إصدار، إصدارات"),
  term("backup", "نسخة احتياطية، نسخ احتياطية"),
  term("mention", "إشارة، إشارات"),
  term("bookmark", "إشارة مرجعية، إشارات مرجعية", "علامة مرجعية"),
  term("reminder", "تذكير، تذكيرات", "منبه", "منبّه", "تنبيه"),
  term("notification", "إشعار، إشعارات", "إخطار", "تنبيه"),

  // Blocks
  term("block", "كتلة، كتل", "بلوك"),
  term("callout", "تنبيه، تنبيهات", "تنويه"),
  term("toggle", "قائمة قابلة للطي، قوائم قابلة للطي", "طيّة", "قائمة منسدلة"),
  term("to-do", "مهمة، مهام", "واجب"),
  term("equation", "معادلة رياضية، معادلات رياضية", "صيغة"),
  term("whiteboard", "سبورة، سبورات", "لوح أبيض", "لوحة بيضاء"),
  term("emoji", "رمز تعبيري، رموز تعبيرية", "إيموجي"),

  // Databases
  term("database", "قاعدة بيانات، قواعد بيانات", "قاعدة معلومات"),
  term("view", "طريقة عرض، طرق عرض", "عروض", "هذا العرض", "عرض جديد", "عرض مرتبط"),
  term("chart", "رسم بياني، رسوم بيانية", "مخطط"),
  term("row", "صف، صفوف", "سجلات", "هذا السجل", "سجل جديد"),
  term("record", "صف، صفوف", "سجلات", "هذا السجل", "سجل جديد"),
  term("property", "خاصية، خصائص"),
  term("checkbox", "خانة اختيار، خانات اختيار", "مربع اختيار"),
  term("formula", "معادلة، معادلات", "صيغ"),
  term("rollup", "تلخيص، تلخيصات", "تجميع"),
  term("relation", "علاقة، علاقات", "ارتباط"),
  term("filter", "تصفية", "فلتر", "فلترة", "مرشح", "مرشّح"),

  // Add-ons and the agent
  term("dashboard", "لوحة معلومات، لوحات معلومات", "لوحات", "لوحة قيادة", "لوحة تحكم"),
  term("module", "وحدة، وحدات", "موديول"),
  term("graph", "الخريطة", "رسم بياني", "مخطط"),
  term("study", "الدراسة", "مذاكر"),
  term("agent", "وكيل"),
  term("connector", "موصل، موصلات"),
  term("integration", "تكامل، عمليات تكامل", "دمج", "عمليات ربط", "عملية ربط"),

  // Devices and accounts
  term("workspace", "مساحة عمل، مساحات عمل", "فضاء عمل", "بيئة عمل"),
  term("viewer", "مشاهد، مشاهدون", "مطّلع", "قارئ"),
  term("admin", "مشرف، مشرفون", "مدير"),
  term("password", "كلمة مرور، كلمات مرور", "كلمة سر"),
  term("email", "بريد إلكتروني", "إيميل"),
  term("server", "خادم، خوادم", "سيرفر", "مخدم"),
  term("desktop app", "تطبيق سطح المكتب", "برنامج سطح المكتب", "برنامج Ruvel"),
  term("web address", "عنوان الويب", "عنوان الموقع", "عنوان الإنترنت"),
  term("computer", "حاسوب", "كمبيوتر", "حاسب"),
  term("browser", "متصفح", "مستعرض"),
  term("download", "تنزيل", "تحميل"),
  term("upload", "رفع", "تحميل"),
];

/** Without the marks of vowels and directions. What doubles a letter stays: it tells a verb from a noun. */
const plain = (arabic: string) => arabic.replace(/[\u064B-\u0650\u0652\u200E\u200F\u2066-\u2069]/g, "");

/** Finds a phrase as sentences have it: after "and", "in", "to" and the like, and with or without the article. */
const phrase = (words: string) => {
  const begun = plain(words)
    .replace(/(^| )ال/g, "$1")
    .split(" ");
  return new RegExp(`(?<![ء-ّ])[وف]?[بكل]?(?:ال|ل)?${begun.join("[ء-ّ]* (?:ال)?")}`);
};

const searches = terms.map((term) => ({
  term,
  names: new RegExp(`\\b${term.thing.replace(/y$/, "(?:y|ie)")}s?\\b`, "i"),
  right: term.word.split("، ").map((word) => new RegExp(phrase(word), "g")),
  wrong: term.never.map(phrase),
}));

/** The terms that a text calls by another word than everybody else, given what it says in English. */
export function strayTerms(english: string, arabic: string): Term[] {
  const written = plain(arabic);
  return searches
    .filter(({ names, right, wrong }) => {
      if (!names.test(english)) return false;
      const rest = right.reduce((text, word) => text.replace(word, "·"), written);
      return wrong.some((word) => word.test(rest));
    })
    .map(({ term }) => term);
}
