/** A row of a database opened as a page. */
export const rowPageTexts: Record<string, string> = {
  // How it is shown
  "Resize side peek": "تغيير عرض اللوحة الجانبية",
  "Close (Esc)": "إغلاق (Esc)",
  "Open as full page": "فتح كصفحة كاملة",
  "Back to side peek": "العودة إلى اللوحة الجانبية",
  "Page options": "خيارات الصفحة",
  "Open in": "فتح في",

  // Templates
  "Duplicate template": "تكرار القالب",
  "Delete template": "حذف القالب",
  "Template name": "اسم القالب",
  'A template for {0}. New pages copy the title below (leave it blank to keep theirs empty), the icon, properties and content. Dates and people can be "Today" or "Me".':
    "قالب في {0}. تنسخ الصفحات الجديدة العنوان أدناه (اتركه فارغاً ليبقى عنوانها فارغاً) والأيقونة والخصائص والمحتوى. ويمكن أن تكون التواريخ «اليوم» والأشخاص «أنا».",
  "Title for new pages (optional)": "عنوان الصفحات الجديدة (اختياري)",
  "Start from a template": "ابدأ من قالب",
  Me: "أنا",
  "the day it's made": "يوم إنشائها",
  "whoever makes it": "من ينشئها",
  "Stop using {0}": "التوقف عن استخدام «{0}»",
  "Use today when a page is made": "استخدام «اليوم» عند إنشاء صفحة",
  "Use me when a page is made": "استخدام «أنا» عند إنشاء صفحة",
};
