/** The frame around a database and its table. */
export const databaseViewTexts: Record<string, string> = {
  // Name and settings
  "Name of the database": "اسم قاعدة البيانات",
  "Name of the view": "اسم طريقة العرض",
  "Linked view": "طريقة عرض مرتبطة",
  "Untitled view": "طريقة عرض بلا عنوان",
  "Open the page this database lives on": "فتح الصفحة التي توجد فيها قاعدة البيانات هذه",
  "Edit this view": "تعديل طريقة العرض",
  "Done editing": "إنهاء التعديل",
  "Database settings": "إعدادات قاعدة البيانات",
  "Open pages in": "فتح الصفحات في",
  "Side peek": "لوحة جانبية",
  "Center peek": "نافذة في الوسط",
  "Full page": "صفحة كاملة",
  "Card preview": "معاينة البطاقة",
  "Page content": "محتوى الصفحة",
  "Hidden properties": "الخصائص المخفية",
  "Show {0}": "إظهار {0}",
  "Hide {0}": "إخفاء {0}",
  "Import CSV": "استيراد CSV",
  "Export as CSV": "تصدير بصيغة CSV",
  "Delete database": "حذف قاعدة البيانات",
  "Remove this view": "إزالة طريقة العرض",

  // Saved views
  Views: "طرق العرض",
  "Add a view": "إضافة طريقة عرض",
  "Delete view {0}": "حذف طريقة العرض «{0}»",
  "Double-click to rename, drag to reorder": "انقر مرتين لإعادة التسمية، واسحب لتغيير الترتيب",

  // Layouts
  Board: "لوحة",
  Calendar: "تقويم",
  Chart: "رسم بياني",

  // Searching, filtering and sorting
  "Clear the search": "مسح البحث",
  "Clear this sort": "إلغاء هذا الفرز",
  "1 filter": "عامل تصفية واحد",
  "{0} filters": "عوامل التصفية: {0}",
  "Show rows where": "إظهار الصفوف حيث",
  "Add a filter": "إضافة عامل تصفية",
  "Remove filter": "إزالة عامل التصفية",
  "Remove all filters": "إزالة كل عوامل التصفية",
  Condition: "الشرط",
  "Choose…": "اختر…",

  // New rows
  New: "جديدة",
  "Templates for {0}": "قوالب {0}",
  "this database": "قاعدة البيانات هذه",
  "Set as default": "تعيين كافتراضي",
  "Stop using as default": "إلغاء التعيين كافتراضي",
  "Edit template": "تعديل القالب",

  // Rows
  "Selected rows": "الصفوف المحددة",
  "{0} selected": "المحدد: {0}",
  "1 item": "عنصر واحد",
  "{0} items": "العناصر: {0}",
  "{0} of {1} items": "{0} من {1} من العناصر",
  "Load more · {0} more": "تحميل المزيد · بقي {0}",
  "Select all": "تحديد الكل",
  "Deselect all": "إلغاء تحديد الكل",
  "Select row": "تحديد الصف",
  "Deselect row": "إلغاء تحديد الصف",
  "Insert a row below": "إدراج صف في الأسفل",
  "Drag to reorder this row": "اسحب لتغيير ترتيب هذا الصف",
  "Clear the sort to reorder rows by hand": "ألغِ الفرز لترتيب الصفوف يدوياً",
  "Remove the grouping to reorder rows by hand": "ألغِ التجميع لترتيب الصفوف يدوياً",
  "Open in side peek": "فتح في لوحة جانبية",
  "Open in center peek": "فتح في نافذة في الوسط",
  "Open in full page": "فتح في صفحة كاملة",
  "Hide this group": "إخفاء هذه المجموعة",
  "Show this group": "إظهار هذه المجموعة",
  "Add a page to this group": "إضافة صفحة إلى هذه المجموعة",

  // Properties and cells
  "Edit, sort, or remove this property": "تعديل هذه الخاصية أو فرزها أو إزالتها",
  "Edit, sort, or remove this property. Drag to reorder":
    "تعديل هذه الخاصية أو فرزها أو إزالتها. اسحب لتغيير ترتيبها",
  "Resize {0}": "تغيير عرض {0}",
  property: "الخاصية",
  "Drag to copy into the rows above or below": "اسحب للنسخ إلى الصفوف في الأعلى أو الأسفل",
  "Drag to count up into the rows above or below. Hold Ctrl to copy instead":
    "اسحب للعدّ في الصفوف في الأعلى أو الأسفل. اضغط Ctrl للنسخ بدلاً من ذلك",
};
