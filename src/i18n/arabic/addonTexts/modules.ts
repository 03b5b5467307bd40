/*
 * Builds one table, worked out once at load, that maps each English text to its Arabic one. Plain
 * texts stand in it as pairs, while counts are spread in from lists of Arabic noun forms, given an
 * opening phrase where the sentence has one. The lists and helpers must stay above the table,
 * which calls them while it is being built. Where two entries share an English key, the later one
 * wins.
 */
import { countedTexts, type Forms } from "./countedTexts.ts";

/**
 * Nominative, for a count that stands alone or is the subject, as in "متبقي يومان". The first two
 * forms carry no "#", since the Arabic word itself says one or two.
 */
const days: Forms = ["يوم واحد", "يومان", "# أيام", "# يومًا", "# يوم"];
/** After a preposition, and as a measure. */
const byDays: Forms = ["يوم", "يومين", "# أيام", "# يومًا", "# يوم"];
/**
 * The dual is "أسبوعين" because a preposition comes before it; the "# weeks" entry in the table
 * stands alone and needs "أسبوعان", so the two lists can't be merged.
 */
const byWeeks: Forms = ["أسبوع", "أسبوعين", "# أسابيع", "# أسبوعًا", "# أسبوع"];
/**
 * Same order as the other lists: one, two, the plural as for 3 to 10, the accusative as for 11,
 * the bare singular as for 100.
 */
const byMonths: Forms = ["شهر", "شهرين", "# أشهر", "# شهرًا", "# شهر"];

/**
 * Keeps the order and number of the forms and leaves "#" in place: "متبقي" with the second of
 * `days` gives "متبقي يومان". The cast is there because `map` returns a plain array, so the
 * compiler no longer checks the length here.
 */
const after = (words: string, forms: Forms) => forms.map((form) => `${words} ${form}`) as unknown as Forms;

/** What says how far away something is, with each measure of time. */
function distanceTexts(text: string, words: string): Record<string, string> {
  // `words` has to end in a word that governs the genitive, such as "بعد" or "خلال", to agree with
  // the three lists. {0} and {1} have no dollar sign, so they stay in the text as places: "Starts
  // in" gives the key "Starts in {0} h {1} min" with "تبدأ بعد {0} س {1} د".
  return {
    ...countedTexts(`${text} # days`, after(words, byDays)),
    ...countedTexts(`${text} # weeks`, after(words, byWeeks)),
    ...countedTexts(`${text} # months`, after(words, byMonths)),
    [`${text} {0} h {1} min`]: `${words} {0} س {1} د`,
    [`${text} {0} h`]: `${words} {0} س`,
    [`${text} {0} min`]: `${words} {0} د`,
  };
}

/** What the add-on "modules" says by itself: fetched with it. */
export const moduleTexts: Record<string, string> = {
  // How far away a date is
  ...countedTexts("# days", days),
  ...countedTexts("# weeks", ["أسبوع واحد", "أسبوعان", "# أسابيع", "# أسبوعًا", "# أسبوع"]),
  ...countedTexts("# months", ["شهر واحد", "شهران", "# أشهر", "# شهرًا", "# شهر"]),
  ...countedTexts("# hours", ["ساعة واحدة", "ساعتان", "# ساعات", "# ساعة", "# ساعة"]),
  ...countedTexts("# days left", after("متبقي", days)),
  ...countedTexts("# days overdue", ["متأخرة يومًا", ...after("متأخرة", byDays).slice(1)] as unknown as Forms),
  "{0} h {1} min": "{0} س {1} د",
  "{0} h": "{0} س",
  left: "متبقية",
  overdue: "متأخرة",
  Ended: "انتهت",
  ...distanceTexts("Starts in", "تبدأ بعد"),
  "Starts tomorrow": "تبدأ غدًا",
  ...distanceTexts("In progress · ends in", "جارية · تنتهي خلال"),
  "In progress · ends today": "جارية · تنتهي اليوم",
  "In progress · ends tomorrow": "جارية · تنتهي غدًا",

  // Tiles
  "Nothing due": "لا شيء مستحق",
  "Nothing coming up": "لا شيء قادم",
  "Nothing to show": "لا شيء للعرض",
  "No pages yet": "لا صفحات بعد",
  "Clear day": "يوم بلا مواعيد",
  Overdue: "متأخرة",
  "{0} due today": "{0} مستحقة اليوم",
  "Today's note →": "ملاحظة اليوم ←",
  Days: "الأيام",
  "{0}% of the day": "مضى {0}% من اليوم",
  ...countedTexts("# day streak", [
    "يوم واحد",
    "يومان متتاليان",
    "# أيام متتالية",
    "# يومًا متتاليًا",
    "# يوم متتالٍ",
  ]),
  "Best {0}": "الأفضل {0}",
  "vs last week": "مقارنة بالأسبوع الماضي",
  "vs last month": "مقارنة بالشهر الماضي",
  "vs last year": "مقارنة بالسنة الماضية",

  // What is missing
  Connect: "ربط",
  "Connect…": "ربط…",
  Reconnect: "إعادة الربط",
  "Use {0}?": "استخدام {0}؟",
  "Source not found": "المصدر غير موجود",
  "Only works inside a record's page": "تعمل داخل صفحة صف فقط",
  "Change source": "تغيير المصدر",
  "Missing: {0}": "ينقصها: {0}",
  "date property": "خاصية تاريخ",
  "number property": "خاصية رقمية",
  "done property": "خاصية للإنجاز",
  "group property": "خاصية للتجميع",
  "Set a target": "حدّد هدفًا",
  'has "{0}"': "فيها «{0}»",
  "no date property": "بلا خاصية تاريخ",
  "no checkbox or status": "بلا مربع اختيار أو حالة",
  "no select, status or person": "بلا اختيار أو حالة أو شخص",
  "The chosen view was removed · showing all rows": "أُزيل العرض المختار · تظهر كل الصفوف",

  // Settings
  "How it works": "طريقة العمل",
  "Change to": "تغيير إلى",
  More: "المزيد",
  "Done when": "تُعدّ منجزة",
  Repeats: "التكرار",
  Automatic: "تلقائي",
  "Days only": "الأيام فقط",
  "Days and hours": "الأيام والساعات",
  "Days, hours, minutes": "الأيام والساعات والدقائق",
  "Hours and minutes": "الساعات والدقائق",
  "Hours only": "الساعات فقط",
  "Minutes only": "الدقائق فقط",
  "Ring and bar": "حلقة وشريط",
  "Growing tree": "شجرة تنمو",
  "Rising water": "ماء يرتفع",
  "Mountain climb": "صعود الجبل",
  "Moon phase": "أطوار القمر",
  Steps: "خطوات",

  // Samples
  "Due date": "موعد الاستحقاق",
  "Pay the internet bill": "دفع فاتورة الإنترنت",
  "Team standup": "اجتماع الفريق",
  "Send the invoice": "إرسال الفاتورة",
  Dentist: "طبيب الأسنان",
  Renewal: "التجديد",
  "Trip to the sea": "رحلة إلى البحر",
  Blocked: "متوقفة",
  "Simplicity is the ultimate sophistication.": "البساطة هي قمة الإتقان.",
  "Leonardo da Vinci": "ليوناردو دا فينشي",
  Subscriptions: "الاشتراكات",
};
