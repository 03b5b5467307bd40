/** What only some pages show: a cover, the steps between daily notes, an outline. */
export const pagePartTexts: Record<string, string> = {
  "Previous daily note ({0})": "الملاحظة اليومية السابقة ({0})",
  "Next daily note ({0})": "الملاحظة اليومية التالية ({0})",
  "No earlier daily note": "لا توجد ملاحظة يومية أقدم",
  "No later daily note": "لا توجد ملاحظة يومية أحدث",
  "What new daily notes start with": "ما تبدأ به الملاحظات اليومية الجديدة",
  "Blank note": "ملاحظة فارغة",
  "Journal template": "قالب اليوميات",
  "New template…": "قالب جديد…",
  "Change cover": "تغيير الغلاف",
  Reposition: "ضبط الموضع",
  "This cover could not be loaded.": "تعذّر تحميل هذا الغلاف.",
  "Photo by": "تصوير",
  on: "على",
  "On this page": "في هذه الصفحة",
};
