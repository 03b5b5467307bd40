/** What goes into the workspace and out of it: moving pages to other workspaces, backups, imports. */
export const exchangeTexts: Record<string, string> = {
  "Put back": "إرجاع الصفحة",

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
