import { countedTexts, type Forms, formFor } from "./countedTexts.ts";

const days: Forms = ["يوم", "يومان", "# أيام", "# يومًا", "# يوم"];
const months: Forms = ["شهر", "شهران", "# أشهر", "# شهرًا", "# شهر"];
/** After a preposition. */
const byDays = (words: string): Forms => [
  `${words} يوم`,
  `${words} يومين`,
  `${words} # أيام`,
  `${words} # يومًا`,
  `${words} # يوم`,
];

/** Labels as short as "5m" have an entry each: a text with a place for the number would fit half of all words. */
const labels = (most: number, unit: string, forms: Forms, step = 1): Record<string, string> =>
  Object.fromEntries(
    Array.from({ length: most + 1 }, (_, at) => {
      const number = step === 1 ? `${at}` : (at * step).toFixed(1);
      return [`${number}${unit}`, formFor(at, forms).replace("#", number)];
    }),
  );
const always = (text: string): Forms => [text, text, text, text, text];

/** What the add-on "study" says by itself: fetched with it. */
export const studyTexts: Record<string, string> = {
  // Grades, and when a card comes back
  Again: "مجددًا",
  Hard: "صعب",
  Easy: "سهل",
  ...labels(60, "m", always("# د")),
  ...labels(24, "h", always("# س")),
  ...labels(31, "d", days),
  ...labels(12, "mo", months),
  ...labels(1000, "y", always("# سنة"), 0.1),
  "Next review later today": "المراجعة التالية لاحقًا اليوم",
  "Next review tomorrow": "المراجعة التالية غدًا",
  ...countedTexts("Next review in # days", byDays("المراجعة التالية بعد")),
  "Exam tomorrow": "الاختبار غدًا",
  ...countedTexts("Exam in # days", byDays("الاختبار بعد")),

  // Days of study
  "{0}: 1 review": "{0}: مراجعة واحدة",
  "{0}: {1} reviews": "{0} · المراجعات: {1}",
  "{0}: 1 review · {1} min focus": "{0} · مراجعة واحدة · {1} د تركيز",
  "{0}: {1} reviews · {2} min focus": "{0} · المراجعات: {1} · {2} د تركيز",

  // Highlights
  "Today's highlight": "مقتطف اليوم",
};
