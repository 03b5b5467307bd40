/** What goes into the workspace and out of it: moving pages to other workspaces, backups, imports. */
export const exchangeTexts: Record<string, string> = {
  // Pages that move to another workspace
  "Put back": "إرجاع الصفحة",
  "Preparing {0} file…": "جارٍ تجهيز الملف…",
  "Preparing {0} files…": "جارٍ تجهيز الملفات ({0})…",
  "Moving {0} attached file…": "جارٍ نقل الملف المرفق…",
  "Moving {0} attached files…": "جارٍ نقل الملفات المرفقة ({0})…",
  "Moved “{0}” here": "نُقلت «{0}» إلى هنا",
  "Moved “{0}” here, but {1} attached file could not be stored":
    "نُقلت «{0}» إلى هنا، لكن تعذّر حفظ ملف مرفق واحد",
  "Moved “{0}” here, but {1} attached files could not be stored":
    "نُقلت «{0}» إلى هنا، لكن تعذّر حفظ بعض الملفات المرفقة. عددها: {1}",
  "Added “{0}” to this workspace's templates": "أُضيفت «{0}» إلى قوالب مساحة العمل هذه",
  "Some pictures could not be fetched, so the page was not moved. Try again when online.":
    "تعذّر جلب بعض الصور، لذلك لم تُنقل الصفحة. حاول مرة أخرى عند الاتصال بالإنترنت.",
  "Some pictures could not be fetched, so the page was not copied. Try again when online.":
    "تعذّر جلب بعض الصور، لذلك لم تُنسخ الصفحة. حاول مرة أخرى عند الاتصال بالإنترنت.",
  "Some attached files could not be fetched, so the page was not moved. Try again when online.":
    "تعذّر جلب بعض الملفات المرفقة، لذلك لم تُنقل الصفحة. حاول مرة أخرى عند الاتصال بالإنترنت.",
  "Some attached files could not be fetched, so the page was not copied. Try again when online.":
    "تعذّر جلب بعض الملفات المرفقة، لذلك لم تُنسخ الصفحة. حاول مرة أخرى عند الاتصال بالإنترنت.",
  "The page was not moved, because it is no longer here.": "لم تُنقل الصفحة لأنها لم تعد هنا.",
  "The page was not copied, because it is no longer here.": "لم تُنسخ الصفحة لأنها لم تعد هنا.",
  "The page was not moved, because you left its workspace.": "لم تُنقل الصفحة لأنك غادرت مساحة عملها.",
  "This device has no room for the page, so it was not moved.":
    "لا مساحة على هذا الجهاز للصفحة، لذلك لم تُنقل.",
  "This device has no room for the page, so it was not copied.":
    "لا مساحة على هذا الجهاز للصفحة، لذلك لم تُنسخ.",
  "“{0}” could not be brought in. {1}": "تعذّر إدخال «{0}». {1}",
  "These pages are no longer on this device.": "لم تعد هذه الصفحات على هذا الجهاز.",
  "Attached files need cloud sync or the desktop app here, so the page waits outside this workspace.":
    "تحتاج الملفات المرفقة هنا إلى المزامنة السحابية أو تطبيق سطح المكتب، لذلك تنتظر الصفحة خارج مساحة العمل هذه.",

  // Calendars that follow a database
  "Add to Google Calendar": "إضافة إلى تقويم Google",
  "Subscribe to this calendar in Google Calendar (read-only)":
    "اشترك في هذا التقويم عبر تقويم Google (للقراءة فقط)",
  "Making link…": "جارٍ إنشاء الرابط…",
  "Link copied. If Google shows an error, paste it under Other calendars → From URL.":
    "نُسخ الرابط. إذا أظهر Google خطأً، فألصقه ضمن تقاويم أخرى ← من عنوان URL.",
  "If Google shows an error, paste this link under Other calendars → From URL:":
    "إذا أظهر Google خطأً، فألصق هذا الرابط ضمن تقاويم أخرى ← من عنوان URL:",
  "Link of this calendar": "رابط هذا التقويم",
  "Calendar links need a workspace that syncs to the cloud":
    "تحتاج روابط التقويم إلى مساحة عمل تتزامن مع السحابة",
  "Your workspace is end-to-end encrypted, so Google cannot read it. To share this calendar, Ruvel keeps a readable copy of its titles and dates on the server and updates it after you edit them. Everything else stays encrypted. Continue?":
    "مساحة عملك مشفّرة من طرف إلى طرف، لذلك لا يستطيع Google قراءتها. لمشاركة هذا التقويم، يحتفظ Ruvel على الخادم بنسخة مقروءة من عناوينه وتواريخه ويحدّثها بعد تعديلك لها. ويبقى كل ما عدا ذلك مشفّرًا. هل تريد المتابعة؟",

  // Written into pages that come from Notion
  "Notion import": "استيراد Notion",
  Details: "التفاصيل",
};
