import type { Language } from "../src/i18n/language.ts";

const english = {
  /* On every page. */
  guide: "guide",
  index: "The Ruvel guide",
  titleEnd: "Ruvel guide",
  pager: "Previous and next article",
  download: "Download",
  support: "Support",
  /* What the script adds. */
  articles: "Guide articles",
  all: "All articles",
  prev: "Previous",
  next: "Next",
  switch: "العربية",
  close: "Close",
  search: "Search the guide",
  results: "Search results",
  none: "No article has these words. Try a shorter one.",
  loading: "Searching…",
  map: "Guide map",
  mapHint: "Each dot is an article and each line a link between two. Click a dot to open it.",
};

export type Words = typeof english;

/** What the guide says around its articles. */
export const words: Readonly<Record<Language, Words>> = {
  en: english,
  ar: {
    guide: "الدليل",
    index: "دليل Ruvel",
    titleEnd: "دليل Ruvel",
    pager: "المقال السابق والتالي",
    download: "التنزيل",
    support: "الدعم",
    articles: "مقالات الدليل",
    all: "كل المقالات",
    prev: "السابق",
    next: "التالي",
    switch: "English",
    close: "إغلاق",
    search: "ابحث في الدليل",
    results: "نتائج البحث",
    none: "لا توجد مقالات بهذه الكلمات. جرّب كلمة أقصر.",
    loading: "جارٍ البحث…",
    map: "خريطة الدليل",
    mapHint: "كل مقال نقطة، وكل خط رابط بين مقالين. انقر نقطة لتفتح مقالها.",
  },
};
