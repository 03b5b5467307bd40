/** The dialog that brings in an export from Notion, and its report. */
export const notionImportTexts: Record<string, string> = {
  "Bring in your Notion": "انقل ملاحظاتك من Notion",
  Import: "استيراد",

  // How to get the export
  "In Notion, open": "في Notion، افتح",
  "Settings → General → Export all workspace content": "Settings → General → Export all workspace content",
  "(or a page's ⋯ → Export).": "(أو قائمة ⋯ في صفحة ← Export).",
  Pick: "اختر",
  "Markdown & CSV": "Markdown & CSV",
  ", turn on": "، وفعّل",
  "Include subpages": "Include subpages",
  ", and include files and images.": "، وضمّن الملفات والصور.",
  "Download the .zip from Notion's email": "نزّل ملف ‎.zip من رسالة Notion",
  "with your browser": "بمتصفحك",
  "; download accelerators often leave gaps.": "؛ فبرامج تسريع التنزيل كثيراً ما تترك فجوات.",
  "Drop the .zip here, or": "أفلت ملف ‎.zip هنا، أو",
  "Choose .zip": "اختر ملف ‎.zip",
  "Unzipped folder": "مجلد بعد فك الضغط",
  "Big exports are fine: Ruvel reads them piece by piece. Split exports: pick every part together.":
    "لا بأس بالملفات الكبيرة: يقرؤها Ruvel جزءاً جزءاً. إذا كان التصدير مقسّماً، فاختر كل الأجزاء معاً.",

  // What was picked
  "Checking the download…": "جارٍ فحص التنزيل…",
  "· split into": "· مقسّم إلى",
  "The download looks complete": "يبدو التنزيل مكتملاً",
  "About {0} of the file arrived": "وصل نحو {0} من الملف",
  "Give pages artwork covers": "أغلفة فنية للصفحات",
  "Notion's export leaves covers out. Each page gets its own picture by Ruvel; change it anytime.":
    "لا يتضمن تصدير Notion الأغلفة. تحصل كل صفحة على صورة خاصة بها من Ruvel، ويمكنك تغييرها متى شئت.",
  "Notion's export leaves covers out. Each page gets its own public-domain artwork from The Met; change it anytime.":
    "لا يتضمن تصدير Notion الأغلفة. تحصل كل صفحة على لوحة خاصة بها من متحف المتروبوليتان (ملكية عامة)، ويمكنك تغييرها متى شئت.",
  "Import what arrived": "استيراد ما وصل",
  "Nothing picked": "لم تختر شيئاً",
  "Choose the .zip from Notion, or the folder you unzipped it into.":
    "اختر ملف ‎.zip من Notion، أو المجلد الذي فككت ضغطه فيه.",
  "Still downloading": "ما زال التنزيل جارياً",
  "“{0}” is a download that has not finished. Wait for it to complete, then pick the .zip.":
    "«{0}» تنزيل لم ينته بعد. انتظر حتى يكتمل، ثم اختر ملف ‎.zip.",
  "The file is empty": "الملف فارغ",
  "“{0}” has no data. Download the export from Notion's email again.":
    "لا توجد بيانات في «{0}». نزّل التصدير من رسالة Notion مرة أخرى.",
  "This is a web page, not an export": "هذه صفحة ويب وليست تصديراً",
  "The download link most likely expired, so the browser saved an error page. Notion's export links last a few days: request a new export.":
    "على الأرجح انتهت صلاحية رابط التنزيل، فحفظ المتصفح صفحة خطأ. تدوم روابط تصدير Notion بضعة أيام: اطلب تصديراً جديداً.",
  "The zip is empty": "ملف ‎.zip فارغ",
  "Notion exported nothing. Check the export settings and try again.":
    "لم يصدّر Notion شيئاً. تحقّق من إعدادات التصدير وحاول مرة أخرى.",
  "Not a .zip file": "ليس ملف ‎.zip",
  "“{0}” is not a zip archive. Pick the .zip that Notion's email links to.":
    "«{0}» ليس أرشيف zip. اختر ملف ‎.zip الذي تشير إليه رسالة Notion.",
  "The download did not finish": "لم يكتمل التنزيل",
  "About {0} of the file ({1}) arrived; the rest is empty space a download manager set aside. Ruvel can import what comes before the first gap (about {2}). For everything, download the export again, ideally without a download accelerator.":
    "وصل نحو {0} من الملف ({1})، والباقي مساحة فارغة حجزها برنامج تنزيل. يستطيع Ruvel استيراد ما يسبق أول فجوة (نحو {2}). للحصول على كل شيء، نزّل التصدير مرة أخرى، ويُفضّل من دون برنامج لتسريع التنزيل.",
  "The end of the file is missing": "نهاية الملف مفقودة",
  "“{0}” stops before the end of the archive, so the download was cut short. Ruvel will import everything up to the break; download it again for the rest.":
    "يتوقف «{0}» قبل نهاية الأرشيف، أي إن التنزيل انقطع. سيستورد Ruvel كل ما يسبق الانقطاع؛ نزّل الملف مرة أخرى للحصول على الباقي.",
  "Parts are missing": "هناك أجزاء ناقصة",
  "This export is split into parts, and part {0} is not inside it. Pages in that part will not come in.":
    "هذا التصدير مقسّم إلى أجزاء، والجزء {0} ليس ضمنه. لن تُستورد صفحات ذلك الجزء.",
  "Part {0} of this export was not picked. Select all the part files together.":
    "لم تختر الجزء {0} من هذا التصدير. حدّد ملفات الأجزاء كلها معاً.",
  "Only one part": "جزء واحد فقط",
  "This file is one part of a split export. If Notion gave you more parts, pick them all together.":
    "هذا الملف جزء من تصدير مقسّم. إذا أعطاك Notion أجزاء أخرى، فاخترها كلها معاً.",
  "This does not look like a Notion export": "لا يبدو هذا تصديراً من Notion",
  "The files are not named as Notion names them. The pages come in, but not the folders they are in, and links like [[this]] stay text.":
    "أسماء الملفات ليست كما يكتبها Notion. تُستورد الصفحات دون المجلدات التي فيها، وتبقى الروابط المكتوبة مثل [[هذا]] نصاً.",
  "This is an HTML export": "هذا تصدير HTML",
  "Ruvel reads Notion's “Markdown & CSV” export. In Notion: Settings → Export all workspace content → Export format: Markdown & CSV, with “Include subpages” and files.":
    "يقرأ Ruvel تصدير Notion بصيغة «Markdown & CSV». في Notion: ‏Settings → Export all workspace content → Export format: Markdown & CSV، مع «Include subpages» والملفات.",
  "No Notion pages inside": "لا توجد صفحات Notion بداخله",
  "“{0}” has no pages or databases. Export from Notion as “Markdown & CSV”.":
    "لا صفحات ولا قواعد بيانات في «{0}». صدّر من Notion بصيغة «Markdown & CSV».",
  "No Notion pages in this folder": "لا توجد صفحات Notion في هذا المجلد",
  "Pick the folder you unzipped Notion's “Markdown & CSV” export into.":
    "اختر المجلد الذي فككت فيه ضغط تصدير Notion بصيغة «Markdown & CSV».",

  // While it runs
  "Reading {0} of {1}": "قُرئ {0} من {1}",
  saved: "حُفظت",
  "Building pages…": "جارٍ إنشاء الصفحات…",
  "The server takes a limited number of uploads at a time. Saving pictures resumes in {0}; keep this window open.":
    "يستقبل الخادم عدداً محدوداً من الملفات في كل مرة. يُستأنف حفظ الصور بعد {0}؛ أبقِ هذه النافذة مفتوحة.",

  // Counts
  "1 picture": "صورة واحدة",
  "{0} pictures": "الصور: {0}",
  "1 file": "ملف واحد",
  "{0} files": "الملفات: {0}",
  "1 video": "مقطع فيديو واحد",
  "{0} videos": "مقاطع الفيديو: {0}",
  "1 part": "جزء واحد",
  "{0} parts": "عدد من الأجزاء: {0}",
  "1 record": "صف واحد",
  "{0} records": "الصفوف: {0}",
  "1 audio file": "ملف صوتي واحد",
  "{0} audio files": "الملفات الصوتية: {0}",
  "1 picture in a format browsers cannot show": "صورة بصيغة لا تعرضها المتصفحات",
  "{0} pictures in formats browsers cannot show": "صور بصيغ لا تعرضها المتصفحات: {0}",
  "1 document": "مستند واحد",
  "{0} documents": "المستندات: {0}",
  "1 other file": "ملف آخر",
  "{0} other files": "ملفات أخرى: {0}",
  "1 linked page or picture": "عنصر واحد مرتبط (صفحة أو صورة)",
  "{0} linked pages and pictures": "صفحات وصور مرتبطة ({0})",

  // What came in, and what did not
  Imported: "استُورد ما يلي:",
  with: "وفيها",
  "They are under “": "تجدها تحت «",
  "” in the sidebar.": "» في الشريط الجانبي.",
  "Some of your Notion did not come in": "لم يصل جزء من محتوى Notion",
  "The download ends early. Everything before that point came in.":
    "ينتهي التنزيل قبل أوانه. وصل كل ما يسبق تلك النقطة.",
  "The download ends early while reading “{0}”. Everything before that point came in.":
    "ينتهي التنزيل قبل أوانه عند قراءة «{0}». وصل كل ما يسبق تلك النقطة.",
  "Part of the file is damaged. Everything before that point came in.":
    "جزء من الملف تالف. وصل كل ما يسبق تلك النقطة.",
  "Part of the file is damaged while reading “{0}”. Everything before that point came in.":
    "جزء من الملف تالف عند قراءة «{0}». وصل كل ما يسبق تلك النقطة.",
  "This archive is password-protected.": "هذا الأرشيف محمي بكلمة مرور.",
  "Unknown compression (method {0}) while reading “{1}”.": "ضغط غير معروف (الطريقة {0}) عند قراءة «{1}».",
  "Stored entry without a size while reading “{0}”.": "ملف بلا حجم معروف عند قراءة «{0}».",
  "were not in the download.": "لم تكن ضمن التنزيل.",
  "Some files failed their integrity check and may be damaged.":
    "لم تجتز بعض الملفات فحص السلامة، وقد تكون تالفة.",
  "Download the export again from Notion, then import it into a fresh page; this import stays as it is.":
    "نزّل التصدير من Notion مرة أخرى، ثم استورده في صفحة جديدة؛ يبقى هذا الاستيراد كما هو.",
  "Left out": "ما لم يُستورد",
  "had no clear place and sit under the import's first page.":
    "لم يتضح مكانها، فوُضعت تحت الصفحة الأولى من الاستيراد.",
  "Show what is missing": "إظهار ما ينقص",
  "…and {0} more": "…و{0} غيرها",
  "The import stopped": "توقف الاستيراد",
  "The import stopped unexpectedly.": "توقف الاستيراد على نحو غير متوقع.",
  "No Notion pages or databases found. Export from Notion as “Markdown & CSV”.":
    "لم نجد صفحات ولا قواعد بيانات من Notion. صدّر من Notion بصيغة «Markdown & CSV».",

  // Why a file was left out
  "Larger than 512 MB: add it to its page by hand": "أكبر من 512 ميغابايت: أضفه إلى صفحته بنفسك",
  "Not supported here yet": "غير مدعوم هنا بعد",
  "Could not be saved": "تعذّر حفظه",
  "Could not be saved on this device": "تعذّر حفظه على هذا الجهاز",
  "Could not reach the server": "تعذّر الوصول إلى الخادم",
  "The workspace's storage is full": "امتلأت مساحة التخزين في مساحة العمل",
  "Larger than the server accepts": "أكبر مما يقبله الخادم",
  "Not a picture the server accepts (damaged or unusual format)":
    "ليست صورة يقبلها الخادم (تالفة أو بصيغة غير مألوفة)",
  "The server does not take this kind of file": "لا يقبل الخادم هذا النوع من الملفات",
  "More pictures than a workspace kept only on this device can hold. Turn on cloud sync, then import again":
    "الصور أكثر مما تتسع له مساحة عمل محفوظة على هذا الجهاز فقط. فعّل المزامنة السحابية، ثم استورد مرة أخرى",
  "This browser keeps only about 5 MB of notes. Sign in with cloud sync, or use the desktop app, to bring in pictures":
    "يحتفظ هذا المتصفح بنحو 5 ميغابايت فقط من الملاحظات. لاستيراد الصور، سجّل الدخول مع المزامنة السحابية أو استخدم تطبيق سطح المكتب",
  "Files need cloud sync or the desktop app. Sign in with cloud sync, or import in the desktop app":
    "تحتاج الملفات إلى المزامنة السحابية أو تطبيق سطح المكتب. سجّل الدخول مع المزامنة السحابية، أو استورد في تطبيق سطح المكتب",
  "Only a part of it was in the download": "لم يكن في التنزيل إلا جزء منه",
  "More text than Ruvel can bring in at once": "نص أطول مما يستورده Ruvel دفعة واحدة",
  "Packed in a way Ruvel cannot read": "مضغوط بطريقة لا يقرؤها Ruvel",
};
