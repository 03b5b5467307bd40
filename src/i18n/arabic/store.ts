/** Notes on the device, pictures and attached files. */
export const storeTexts: Record<string, string> = {
  "Copying…": "جارٍ النسخ…",
  "Uploading…": "جارٍ الرفع…",
  "Downloading…": "جارٍ التنزيل…",
  "Saving…": "جارٍ الحفظ…",
  "Something went wrong with that file.": "حدث خطأ في هذا الملف.",
  "The upload failed.": "تعذّر الرفع.",
  "{0} The file is kept on this device only.": "{0} الملف محفوظ على هذا الجهاز فقط.",
  "{0} The recording is kept on this device only.": "{0} التسجيل محفوظ على هذا الجهاز فقط.",
  "{0} The recording is kept inside the note.": "{0} التسجيل محفوظ داخل الملاحظة.",
  "Ruvel could not open that file.": "تعذّر على Ruvel فتح هذا الملف.",
  "Ruvel could not save that file on this device.": "تعذّر على Ruvel حفظ هذا الملف على جهازك.",
  "Ruvel could not save that recording on this device.": "تعذّر على Ruvel حفظ هذا التسجيل على جهازك.",
  "This file is not on this device.": "هذا الملف ليس على هذا الجهاز.",
  "This file is only on the device that added it.": "هذا الملف موجود فقط على الجهاز الذي أضافه.",
  "Open the file once to keep a copy on this device.": "افتح الملف مرة واحدة لتبقى نسخة منه على هذا الجهاز.",

  // Sizes
  B: "بايت",
  KB: "كيلوبايت",
  MB: "ميغابايت",
  GB: "غيغابايت",
  TB: "تيرابايت",

  // Names for what has none
  "Now following {0}": "السمة الآن: {=0}",
};
