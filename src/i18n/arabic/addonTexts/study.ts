/*
 * Builds the table from English to Arabic for studying, once, when the module loads. Sentences
 * with a count go through `countedTexts` with a list of noun forms, while the short labels on
 * grades are written out number by number, 1,132 entries in all. The rest are plain pairs, whose
 * English side has to stay exactly as it is, line breaks included, to be found as a key. The
 * helpers are constants that the table calls while it is being built, so they must stay above it.
 */
import { countedTexts, type Forms, formFor } from "./countedTexts.ts";

/**
 * Used for the "d" labels, which stand alone, hence the nominative dual "يومان"; sentences with a
 * preposition take "يومين" from `byDays` instead. The first two forms have no "#", so the
 * replacement in `labels` leaves them as they are and the label shows the word without a figure.
 * The other three get the number put in front of the noun.
 */
const days: Forms = ["يوم", "يومان", "# أيام", "# يوماً", "# يوم"];
/**
 * Used for the "mo" labels, which end at 12. Arabic takes the plural "أشهر" for 3 to 10 and the
 * accusative singular "شهراً" for 11 and 12, so both forms are needed even in this short range.
 * The unit is part of the key, which keeps "5mo" apart from the minutes in "5m".
 */
const months: Forms = ["شهر", "شهران", "# أشهر", "# شهراً", "# شهر"];
/** After a preposition. */
const byDays = (words: string): Forms => [
  `${words} يوم`,
  `${words} يومين`,
  `${words} # أيام`,
  `${words} # يوماً`,
  `${words} # يوم`,
];

/** Labels as short as "5m" have an entry each: a text with a place for the number would fit half of all words. */
const labels = (most: number, unit: string, forms: Forms, step = 1): Record<string, string> =>
  Object.fromEntries(
    Array.from({ length: most + 1 }, (_, at) => {
      // `at` runs from 0 up to and including `most`, so 60 minutes make 61 entries, "0m" to "60m",
      // and a label above that has no entry from here. With another step `most` counts steps, not
      // units: 1000 steps of 0.1 reach "100.0y". `toFixed(1)` hides the rounding error of the
      // product (3 * 0.1 is 0.30000000000000004, written "0.3") and keeps the decimal on whole
      // numbers, so the key for one year is "1.0y", not "1y".
      const number = step === 1 ? `${at}` : (at * step).toFixed(1);
      // The form is chosen by `at`, the position, and not by the number shown. With a step of 1
      // the two are equal. With 0.1 they differ: for "1.2y" `at` is 12, so a list whose forms
      // differ would be read for twelve. Any step other than 1 therefore needs a list from
      // `always`. Only the first "#" of a form is replaced, so a form may hold just one. For "5m"
      // the entry becomes "5 د".
      return [`${number}${unit}`, formFor(at, forms).replace("#", number)];
    }),
  );
/**
 * Puts the same text in all five places, so the choice made by `formFor` changes nothing. That
 * suits the abbreviations "د" and "س", which stay the same after any number, and it is what lets
 * the years count in tenths: "1.2y" becomes "1.2 سنة" whichever form is picked for 12.
 */
const always = (text: string): Forms => [text, text, text, text, text];

/** What the add-on "study" says by itself: fetched with it. */
export const studyTexts: Record<string, string> = {
  // Grades, and when a card comes back
  Again: "مجدداً",
  Hard: "صعب",
  Easy: "سهل",
  ...labels(60, "m", always("# د")),
  ...labels(24, "h", always("# س")),
  ...labels(31, "d", days),
  ...labels(12, "mo", months),
  ...labels(1000, "y", always("# سنة"), 0.1),
  "Next review later today": "المراجعة التالية لاحقاً اليوم",
  "Next review tomorrow": "المراجعة التالية غداً",
  ...countedTexts("Next review in # days", byDays("المراجعة التالية بعد")),
  "Exam tomorrow": "الاختبار غداً",
  ...countedTexts("Exam in # days", byDays("الاختبار بعد")),

  // Days of study
  "{0}: 1 review": "{0}: مراجعة واحدة",
  "{0}: {1} reviews": "{0} · المراجعات: {1}",
  "{0}: 1 review · {1} min focus": "{0} · مراجعة واحدة · {1} د تركيز",
  "{0}: {1} reviews · {2} min focus": "{0} · المراجعات: {1} · {2} د تركيز",

  // Highlights
  "Today's highlight": "مقتطف اليوم",
  "Today's highlights": "مقتطفات اليوم",
  "Highlight a passage with": "ميّز مقطعاً هكذا:",
  ", or write a quote or a callout, in a space's notes. Five come back to you each day.":
    "، أو اكتب اقتباساً أو تنبيهاً في ملاحظات إحدى المساحات، وستعود إليك خمسة منها كل يوم.",
  "Notify me daily": "ذكّرني كل يوم",
  "at {0}": "في {0}",
  "Less often": "أقل ظهوراً",
  "Show as usual": "أظهره كالمعتاد",
  Hide: "إخفاء",

  // The start screen
  "Notes you write become cards you remember.": "ما تكتبه من ملاحظات يصير بطاقات لا تنساها.",
  "{0} to review · about {1} min": "{0} للمراجعة · نحو {1} د",
  "{0} to review": "{0} للمراجعة",
  "All caught up for today": "أنهيت مراجعات اليوم",
  "All caught up": "لا شيء للمراجعة الآن",
  "No cards yet": "لا بطاقات بعد",
  "Review all": "راجع الكل",
  ...countedTexts("# cards", ["بطاقة واحدة", "بطاقتان", "# بطاقات", "# بطاقة", "# بطاقة"]),
  "New space": "مساحة جديدة",
  "Name it: a course, a book, a skill…": "سمّها: مقرّر أو كتاب أو مهارة…",
  "Create space": "إنشاء المساحة",
  Course: "مقرّر",
  "A subject you're studying": "مادة تدرسها",
  "Ideas and quotes worth keeping": "أفكار واقتباسات تستحق الحفظ",
  Skill: "مهارة",
  "A language, an instrument, a craft": "لغة أو آلة موسيقية أو حرفة",
  Collection: "مجموعة",
  "Valuable notes to remember": "ملاحظات قيّمة تريد تذكّرها",
  "Lesson 1": "الدرس 1",
  "Chapter 1": "الفصل 1",
  Drills: "تمارين",

  // How cards are written
  "How to make cards": "كيف تكتب البطاقات",
  "Question :: Answer": "سؤال :: جواب",
  "a card": "بطاقة",
  "word ::: meaning": "كلمة ::: معناها",
  "a card both ways": "بطاقة في الاتجاهين",
  "==highlight==": "==تمييز==",
  "hides that part, fill in the blank": "يُخفى هذا الجزء لتملأ الفراغ",
  "▸ A toggle that ends in ?": "▸ قائمة قابلة للطي تنتهي بـ ؟",
  "its contents are the answer": "محتواها هو الجواب",

  // The review
  "{0} left": "بقي {0}",
  "Exam mode · {0} left": "وضع الاختبار · بقي {0}",
  "New · learn it first": "جديدة · تعلّمها أولاً",
  "Show answer": "أظهر الجواب",
  Space: "مسافة",
  Hint: "تلميح",
  "Open in note": "افتحها في الملاحظة",
  Answer: "الجواب",
  Hook: "رابط للذاكرة",
  "Add a hook": "أضف رابطاً للذاكرة",
  "Make it stick: what's your hook?": "ثبّتها في ذاكرتك: بماذا تربطها؟",
  "An image, a story, a rhyme, a place…": "صورة، قصة، سجعة، مكان…",
  "Not in a palace": "ليس في قصر",
  "I know it, test me now": "أعرفها، اختبرني الآن",
  "Got it": "فهمتها",
  "Save hook": "حفظ الرابط",
  "Session done": "انتهت الجلسة",
  "1 review · {0} min. See you tomorrow.": "مراجعة واحدة · {0} د. إلى الغد.",
  "{0} reviews · {1} min. See you tomorrow.": "المراجعات: {0} · {1} د. إلى الغد.",
  "Walk done": "انتهت الجولة",
  "Every spot visited. Walk it again in your head on the way home.":
    "مررت بكل المواضع. أعد الجولة في ذهنك وأنت عائد إلى البيت.",
  "Nothing to review": "لا شيء للمراجعة",

  // After a focus time
  "Quick recall": "استرجاع سريع",
  "Quick recall before your break": "استرجاع سريع قبل استراحتك",
  "Focus done": "انتهى وقت التركيز",
  "Without looking: what were the key ideas?": "من دون أن تنظر: ما الأفكار الأساسية؟",
  "Key ideas": "الأفكار الأساسية",
  "Write what you remember…": "اكتب ما تتذكره…",
  "Compare with my notes": "قارن بملاحظاتي",
  "Well recalled": "أحسنت التذكّر",
  "Now rest your eyes. Your break has started.": "أرح عينيك الآن. بدأت استراحتك.",
  "Start break": "ابدأ الاستراحة",

  // The space on its page
  "What are you learning here?": "ماذا تتعلم هنا؟",
  "Not set up yet.": "لم تُجهَّز بعد.",
  "A study space works on its own page.": "تعمل مساحة الدراسة في صفحة خاصة بها.",
  "About {0} min": "نحو {0} د",
  "Write a card in any note below": "اكتب بطاقة في أي ملاحظة أدناه",
  Start: "ابدأ",
  "25 minutes in Zen on your latest note, then a quick recall and a break":
    "25 دقيقة في وضع التركيز على أحدث ملاحظاتك، ثم استرجاع سريع واستراحة",
  card: "بطاقة",
  cards: "بطاقات",
  "new today": "جديدة اليوم",
  "you'd recall now": "ما ستتذكره الآن",
  "day streak": "يوم متتالٍ",
  "days streak": "أيام متتالية",
  "min focus this week": "دقائق تركيز هذا الأسبوع",
  "Study days": "أيام الدراسة",
  "+ Add note": "+ إضافة ملاحظة",
  "Make cards": "اكتب البطاقات",
  "Ask the Ruvel agent to write cards from this note": "اطلب من وكيل Ruvel أن يكتب بطاقات من هذه الملاحظة",

  // Memory palaces
  "Memory palaces": "قصور الذاكرة",
  "+ New palace": "+ قصر جديد",
  "My palace": "قصري",
  "A route you know by heart, like the rooms of your home. Place a card's hook at a spot along it, then walk the route to recall them in order.":
    "طريق تحفظه عن ظهر قلب، كغرف بيتك. ضع رابط البطاقة في موضع منه، ثم امشِ الطريق لتتذكرها بترتيبها.",
  ...countedTexts("# spots", ["موضع واحد", "موضعان", "# مواضع", "# موضعاً", "# موضع"]),
  ...countedTexts("# cards placed", [
    "فيه بطاقة واحدة",
    "فيه بطاقتان",
    "فيه # بطاقات",
    "فيه # بطاقة",
    "فيه # بطاقة",
  ]),
  Walk: "امشِ فيه",
  "Name it: My home, the walk to work…": "سمّه: بيتي، الطريق إلى العمل…",
  Spots: "المواضع",
  "One spot per line, in the order you walk them:\nFront door\nShoe rack\nMirror in the hall\nKitchen table":
    "موضع في كل سطر، بترتيب مرورك بها:\nباب البيت\nرف الأحذية\nمرآة الممر\nطاولة المطبخ",
  "Delete palace": "حذف القصر",
  "Save palace": "حفظ القصر",

  // Settings of a space
  "Exam date": "موعد الاختبار",
  "Cards you review until then come back in time.": "ما تراجعه من البطاقات قبله يعود إليك في الوقت المناسب.",
  Remember: "نسبة التذكّر",
  "{0}% of cards": "{0}% من البطاقات",
  "Higher means more reviews.": "كلما زادت زادت المراجعات.",
  "New cards a day": "بطاقات جديدة كل يوم",
  "Learn new cards before testing them (make a hook first)":
    "تعلّم البطاقات الجديدة قبل الاختبار (اكتب لها رابطاً أولاً)",
};
