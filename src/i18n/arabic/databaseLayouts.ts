/** Boards, calendars, charts and linked views of databases. */
export const databaseLayoutTexts: Record<string, string> = {
  // Boards
  "Group:": "التجميع:",
  "Group by": "التجميع حسب",
  "Add a status, select, or multi-select property to group this board.":
    "أضف خاصية حالة أو اختيار واحد أو اختيار متعدد لتجميع هذه اللوحة.",
  "Add status": "إضافة حالة",

  // Calendars
  Sun: "أحد",
  Mon: "اثنين",
  Tue: "ثلاثاء",
  Wed: "أربعاء",
  Thu: "خميس",
  Fri: "جمعة",
  Sat: "سبت",
  "Add a date property to lay pages out on a calendar.": "أضف خاصية تاريخ لعرض الصفحات على التقويم.",
  "Add date": "إضافة تاريخ",
  "Show by this date property": "العرض حسب خاصية التاريخ هذه",
  "Color events by this property": "تلوين الأحداث حسب هذه الخاصية",
  "Color by {0}": "التلوين حسب {0}",
  "No colors": "بلا ألوان",
  "Add a page on this day": "إضافة صفحة في هذا اليوم",

  // Charts
  Line: "خط",
  Donut: "حلقة",
  "Chart type": "نوع الرسم البياني",
  "Nothing (one total)": "بلا تجميع (مجموع واحد)",
  "Date grouping": "تجميع التواريخ",
  "By day": "حسب اليوم",
  "By week": "حسب الأسبوع",
  "By month": "حسب الشهر",
  "By year": "حسب السنة",
  Show: "العرض",
  "Count of rows": "عدد الصفوف",
  "No rows to chart yet.": "لا توجد صفوف لرسمها بعد.",

  // Linked views
  "Linked view of a database": "طريقة عرض مرتبطة بقاعدة بيانات",
  "The database this view showed was deleted.": "حُذفت قاعدة البيانات التي كانت معروضة هنا.",
  "This database is on a page that isn't shared with you.": "قاعدة البيانات هذه في صفحة غير مشاركة معك.",
  "This database is on a page locked with your notes password.":
    "قاعدة البيانات هذه في صفحة مقفلة بكلمة مرور ملاحظاتك.",
  "Remove view": "إزالة طريقة العرض",
  "There are no databases yet. Add one first, then show it here.":
    "لا توجد قواعد بيانات بعد. أضف واحدة أولاً ثم اعرضها هنا.",
  "Database to show": "قاعدة البيانات المعروضة",
};
