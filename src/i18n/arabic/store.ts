/** Notes on the device, pictures and attached files. */
export const storeTexts: Record<string, string> = {
  "Your notes in this browser could not be read. They have not been changed.":
    "تعذّرت قراءة ملاحظاتك في هذا المتصفح. لم يتغيّر فيها شيء.",
  "Your notes on this computer could not be read. They have not been changed.":
    "تعذّرت قراءة ملاحظاتك على هذا الحاسوب. لم يتغيّر فيها شيء.",
  "The browser refused to save": "رفض المتصفح الحفظ",
  "This workspace was deleted on this device.": "حُذفت مساحة العمل هذه من هذا الجهاز.",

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
  "This file cannot be found.": "تعذّر العثور على هذا الملف.",
  "Open the file once to keep a copy on this device.": "افتح الملف مرة واحدة لتبقى نسخة منه على هذا الجهاز.",
  "There is not enough room on this device.": "لا توجد مساحة كافية على هذا الجهاز.",
  "This file was changed on the server, so Ruvel won't open it.":
    "تغيّر هذا الملف على الخادم، لذلك لن يفتحه Ruvel.",
  "Pictures can't be added to a page shared with you. Paste a picture's web link instead.":
    "لا يمكن إضافة صور إلى صفحة شاركها غيرك معك. الصق رابط الصورة على الويب بدلًا من ذلك.",
  "Files can't be added to a page shared with you.": "لا يمكن إضافة ملفات إلى صفحة شاركها غيرك معك.",

  // Names for what has none
  "Former member": "عضو سابق",
  "Untitled template": "قالب بلا عنوان",
  "Now following {0}": "المظهر الآن: {0}",
};
