/** What databases say by themselves: filters, groups, calculations, and what is wrong with a cell. */
export const databaseEngineTexts: Record<string, string> = {
  // Filters
  contains: "يحتوي على",
  "does not contain": "لا يحتوي على",
  is: "هو",
  "is not": "ليس",
  "is empty": "فارغ",
  "is not empty": "غير فارغ",
  "is before": "قبل",
  "is after": "بعد",
  "is checked": "محدَّد",
  "is not checked": "غير محدَّد",

  // Groups and charts
  "No {0}": "بلا {0}",
  Total: "المجموع الكلي",
  Count: "العدد",
  "Week of {0}": "أسبوع {0}",
  Other: "أخرى",

  // Results in the footer of a table
  Values: "القيم",
  Unique: "الفريدة",
  "Not empty": "غير فارغ",

  // Cells that could not be computed
  "“{0}” refers back to itself": "«{0}» يشير إلى نفسه",
  "There is no property called “{0}”": "لا توجد خاصية باسم «{0}»",
};
