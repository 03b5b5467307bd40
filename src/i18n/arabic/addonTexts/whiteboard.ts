/** What the drawing editor says in English for want of an Arabic text of its own: fetched with the add-on. */
export const whiteboardTexts: Record<string, string> = {
  // Hints above the drawing
  "Click to start multiple points, drag for single line. Press {0} again to change arrow type.":
    "انقر لرسم سهم بعدة نقاط، أو اسحب لرسم خط واحد. اضغط {0} مرة أخرى لتغيير نوع السهم.",
  "Hold {0} and Arrow key to create a flowchart": "اضغط مطوّلاً على {0} مع أحد الأسهم لإنشاء مخطط انسيابي",
  "{0}. Hold {1} and Arrow key to create a flowchart":
    "{0}. اضغط مطوّلاً على {1} مع أحد الأسهم لإنشاء مخطط انسيابي",
  "Double click the image or press ENTER to crop the image":
    "انقر مرتين على الصورة أو اضغط Enter لاقتصاص الصورة",
  "Click outside the image or press ENTER or ESCAPE to finish cropping":
    "انقر خارج الصورة أو اضغط Enter أو Escape لإنهاء الاقتصاص",
  "Escape to dismiss search": "اضغط Escape لإغلاق البحث",

  // What a shape looks like
  "Change stroke color": "تغيير لون الخط",
  "Change background color": "تغيير لون الخلفية",
  "Circle (outline)": "دائرة مفرغة",
  "Triangle (outline)": "مثلث مفرغ",
  "Diamond (outline)": "معيّن مفرغ",
  Circle: "دائرة",
  Diamond: "معيّن",
  "Crow's foot (many)": "قدم الغراب (متعدد)",
  "Crow's foot (one)": "قدم الغراب (واحد)",
  "Crow's foot (one or many)": "قدم الغراب (واحد أو متعدد)",
  "Arrow type": "نوع السهم",
  "Sharp arrow": "سهم حاد",
  "Curved arrow": "سهم منحنٍ",
  "Elbow arrow": "سهم بزوايا قائمة",
  "Show font picker": "اختيار الخط",
  "Quick search": "بحث سريع",
  "In this scene": "في هذا الرسم",
  "Available fonts": "الخطوط المتاحة",
  "No fonts found": "لا توجد خطوط مطابقة",

  // The menus of the canvas and of shapes
  "Copy source to clipboard": "نسخ المصدر إلى الحافظة",
  "Wrap selection in frame": "إحاطة المحدد بإطار",
  "Copy link to object": "نسخ رابط العنصر",
  "Link to object": "رابط إلى عنصر",
  "Click on a shape on canvas or paste a link.": "انقر شكلاً في الرسم أو الصق رابطاً.",
  "Linked object wasn't found on canvas.": "لم يُعثر على العنصر المرتبط في الرسم.",
  "Type or paste your link here": "اكتب الرابط أو الصقه هنا",
  "Go to target element": "الانتقال إلى العنصر المرتبط",
  "Link copied to clipboard": "نُسخ الرابط إلى الحافظة",
  "Edit arrow": "تعديل السهم",
  "Enable text auto-resizing": "ضبط حجم النص تلقائياً",
  "Image cropping": "اقتصاص الصورة",
  "Uncropped dimension": "الأبعاد قبل الاقتصاص",
  "Toggle grid": "إظهار الشبكة أو إخفاؤها",
  "Clear canvas": "مسح الرسم كله",
  "Zoom to fit in viewport": "ملاءمة المحدد مع الشاشة",
  "Zoom to fit selection": "تكبير المحدد ليملأ الشاشة",
  "Zoom to fit all elements": "ملاءمة الرسم كله مع الشاشة",
  "Load scene from file": "فتح رسم من ملف",

  // Search
  "Find on canvas": "بحث في الرسم",
  "Find text on canvas...": "ابحث عن نص في الرسم...",
  "No matches found...": "لا توجد نتائج...",

  // Keys and figures
  "Create a flowchart from a generic element": "إنشاء مخطط انسيابي من عنصر",
  "Navigate a flowchart": "التنقل في المخطط الانسيابي",
  "Crop image": "اقتصاص الصورة",
  "Finish image cropping": "إنهاء اقتصاص الصورة",
  Shapes: "الأشكال",
  "Canvas & Shape properties": "خصائص الرسم والأشكال",
  "Shape properties": "خصائص الشكل",

  // What went wrong
  "Failed to fetch image.": "تعذّر جلب الصورة.",
  "Images are disabled.": "الصور معطّلة.",
  "Couldn't paste (couldn't read from system clipboard).": "تعذّر اللصق: لا يمكن قراءة الحافظة.",
  "Couldn't paste.": "تعذّر اللصق.",
  "Couldn't copy to clipboard.": "تعذّر النسخ إلى الحافظة.",
};
