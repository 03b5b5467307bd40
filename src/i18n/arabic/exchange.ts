/** What goes into the workspace and out of it: moving pages to other workspaces, backups, imports. */
export const exchangeTexts: Record<string, string> = {
  // Backups
  "Backup exported": "صُدّرت النسخة الاحتياطية",
  "Backup exported, but {0} picture could not be included":
    "صُدّرت النسخة الاحتياطية، لكن تعذّر تضمين صورة واحدة",
  "Backup exported, but {0} pictures could not be included":
    "صُدّرت النسخة الاحتياطية، لكن تعذّر تضمين بعض الصور. عددها: {0}",
  "Backup exported, but {0} attached file is not in it": "صُدّرت النسخة الاحتياطية، لكن ينقصها ملف مرفق واحد",
  "Backup exported, but {0} attached files are not in it":
    "صُدّرت النسخة الاحتياطية، لكن تنقصها ملفات مرفقة. عددها: {0}",
  "Backup exported, but {0} pictures and attached files are not in it":
    "صُدّرت النسخة الاحتياطية، لكن تنقصها صور وملفات مرفقة. عددها: {0}",
  "Could not export the backup": "تعذّر تصدير النسخة الاحتياطية",
  "Page exported, but {0} picture could not be included": "صُدّرت الصفحة، لكن تعذّر تضمين صورة واحدة",
  "Page exported, but {0} pictures could not be included":
    "صُدّرت الصفحة، لكن تعذّر تضمين بعض الصور. عددها: {0}",
  "Import replaces everything, so it is only available in your personal workspace":
    "الاستيراد يستبدل كل شيء، لذلك لا يتاح إلا في مساحة عملك الشخصية",
  "No workspace is open": "لا توجد مساحة عمل مفتوحة",
  "Import is available in the desktop app": "الاستيراد متاح في تطبيق سطح المكتب",
  "Workspace imported": "استُوردت مساحة العمل",
  "That file is not a valid Ruvel backup": "هذا الملف ليس نسخة احتياطية صالحة من Ruvel",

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
  "You are offline, so the page was not moved. Try again when online.":
    "أنت غير متصل بالإنترنت، لذلك لم تُنقل الصفحة. حاول مرة أخرى عند الاتصال.",
  "You are offline, so the page was not copied. Try again when online.":
    "أنت غير متصل بالإنترنت، لذلك لم تُنسخ الصفحة. حاول مرة أخرى عند الاتصال.",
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

  // Pages shared with people, and by link
  "Can view": "يمكنه الاطلاع",
  "Can comment": "يمكنه التعليق",
  "Can edit": "يمكنه التعديل",
  "Anyone with the link can read this page, without an account. To let people comment or edit, move the page to a team workspace.":
    "يستطيع كل من لديه الرابط قراءة هذه الصفحة بلا حساب. ليتمكن الآخرون من التعليق أو التعديل، انقل الصفحة إلى مساحة عمل فريق.",
  "Anyone with the link": "كل من لديه الرابط",
  "What the link lets people do": "ما يتيحه الرابط للآخرين",
  "Subpages stay private. Only this page is shared.": "تُشارَك هذه الصفحة وحدها، وتبقى صفحاتها الفرعية خاصة.",
  "Anyone with the link can read this page, without an account. Edits show up after you click Update link.":
    "يستطيع كل من لديه الرابط قراءة هذه الصفحة بلا حساب. تظهر التعديلات بعد أن تنقر «تحديث الرابط».",
  "Anyone with the link can open this page in Ruvel after signing in, and it stays in their Shared with me.":
    "يستطيع كل من لديه الرابط فتح هذه الصفحة في Ruvel بعد تسجيل الدخول، وتبقى لديه ضمن «مشتركة معي».",
  "Stop sharing": "إيقاف المشاركة",
  "Create link": "إنشاء رابط",
  "Update link": "تحديث الرابط",
  "A filter hides some rows here. Readers will see them all.":
    "يخفي عامل تصفية بعض الصفوف هنا. سيراها القراء كلها.",
  "This link was made earlier, and may show a page on another device of yours. Stop sharing ends it.":
    "أُنشئ هذا الرابط سابقاً، وقد يعرض صفحة على جهاز آخر لك. إيقاف المشاركة ينهيه.",
  "Working…": "جارٍ العمل…",
  "Password-locked pages cannot be shared": "لا يمكن مشاركة الصفحات المقفلة بكلمة مرور",
  "What they can do": "ما يمكنه فعله",
  "Email address": "عنوان البريد الإلكتروني",
  "Invitation sent": "أُرسلت الدعوة",
  "Added. Send them the page's link; the email could not be sent.":
    "تمت الإضافة. أرسل إليه رابط الصفحة، فقد تعذّر إرسال البريد.",
  "Send this link to {0}. It opens the page for people you invited:":
    "أرسل هذا الرابط إلى {0}. يفتح الصفحة لمن دعوتهم:",
  "Link for people you invited": "رابط لمن دعوتهم",
  "Ruvel can't tell now whether this page has a link.": "لا يستطيع Ruvel الآن معرفة هل لهذه الصفحة رابط.",
  "This page is password-locked. Until the lock is removed, nobody can open it by a link or an invitation.":
    "هذه الصفحة مقفلة بكلمة مرور. لا يستطيع أحد فتحها برابط أو دعوة حتى يُزال القفل.",
  "Through the link": "عبر الرابط",
  "Remove access": "إزالة الوصول",
  "People you invite sign in to Ruvel to open the page. They see only this page, under Shared with me.":
    "يسجّل من تدعوهم الدخول إلى Ruvel لفتح الصفحة. ولا يرون غير هذه الصفحة، ضمن «مشتركة معي».",
  "That shared page could not be opened. Check your connection.":
    "تعذّر فتح تلك الصفحة المشتركة. تحقّق من اتصالك.",

  // A page of another workspace
  "You can view this page": "يمكنك الاطلاع على هذه الصفحة",
  "You can comment on this page": "يمكنك التعليق على هذه الصفحة",
  "You can edit this page": "يمكنك تعديل هذه الصفحة",
  "Back to my workspace": "العودة إلى مساحة عملي",
  "Shared from {0}": "مشتركة من {=0}",
  "Opening…": "جارٍ الفتح…",
  "This page could not be opened. Check your connection.": "تعذّر فتح هذه الصفحة. تحقّق من اتصالك.",
  "That isn't available on a page shared with you.": "هذا غير متاح في صفحة مشتركة معك.",
  "Your change could not be saved. Check your connection.": "تعذّر حفظ تعديلك. تحقّق من اتصالك.",
  "What you wrote was not saved there. Copy it to keep it.": "لم يُحفظ ما كتبته هناك. انسخه لتحتفظ به.",

  "Updated just now": "حُدّثت الآن",
  "Updated {0}m ago": "حُدّثت قبل {0} د",
  "Updated {0}h ago": "حُدّثت قبل {0} س",
  "Updated {0}": "حُدّثت في {0}",

  // Sites
  "Live at": "منشورة على",
  Address: "العنوان",
  "Made from the page title": "يؤخذ من عنوان الصفحة",
  "Chosen for you": "يُختار لك",
  "Ruvel can't tell now whether this page is on the web.":
    "لا يستطيع Ruvel الآن معرفة هل هذه الصفحة منشورة على الويب.",
  "This page is password-locked. Until the lock is removed, nobody can read it on the web.":
    "هذه الصفحة مقفلة بكلمة مرور. لا يستطيع أحد قراءتها على الويب حتى يُزال القفل.",
  "The old link will stop working.": "سيتوقف الرابط القديم عن العمل.",
  "Anyone with the link will be able to read this page.": "سيتمكن كل من لديه الرابط من قراءة هذه الصفحة.",
  "Anyone with the link will be able to read this page and its 1 subpage.":
    "سيتمكن كل من لديه الرابط من قراءة هذه الصفحة وصفحتها الفرعية.",
  "Anyone with the link will be able to read this page and its {0} subpages.":
    "سيتمكن كل من لديه الرابط من قراءة هذه الصفحة وصفحاتها الفرعية (العدد: {0}).",
  "Password-locked pages stay private. The site changes only when you click Update site.":
    "تبقى الصفحات المقفلة بكلمة مرور خاصة. ولا يتغيّر الموقع إلا عندما تنقر «تحديث الموقع».",
  "Anyone with the link can read this page.": "يستطيع كل من لديه الرابط قراءة هذه الصفحة.",
  "Anyone with the link can read this page and its 1 subpage.":
    "يستطيع كل من لديه الرابط قراءة هذه الصفحة وصفحتها الفرعية.",
  "Anyone with the link can read this page and its {0} subpages.":
    "يستطيع كل من لديه الرابط قراءة هذه الصفحة وصفحاتها الفرعية (العدد: {0}).",
  "Edits show up after you click Update site.": "تظهر التعديلات بعد أن تنقر «تحديث الموقع».",
  Look: "المظهر",
  Auto: "تلقائي",
  "Follows the reader's device": "يتبع جهاز القارئ",
  Font: "الخط",
  Alignment: "المحاذاة",
  Buttons: "الأزرار",
  "Button style": "نمط الأزرار",
  Sans: "بلا زوائد",
  Rounded: "مستدير",
  Small: "صغير",
  Large: "كبير",
  "Align start": "محاذاة إلى البداية",
  "Align end": "محاذاة إلى النهاية",
  Pill: "بيضاوي",
  Square: "مربع",
  Filled: "ممتلئ",
  Outline: "محدّد",
  "Ruvel green": "أخضر Ruvel",
  "Custom color": "لون مخصص",
  "Match the Ruvel page": "مطابقة صفحة Ruvel",
  Unpublish: "إلغاء النشر",
  Publish: "نشر",
  "Update site": "تحديث الموقع",
  "Change address": "تغيير العنوان",
  "Password-locked pages cannot be published": "لا يمكن نشر الصفحات المقفلة بكلمة مرور",

  // Calendars that follow a database
  "Add to Google Calendar": "إضافة إلى تقويم Google",
  "Subscribe to this calendar in Google Calendar (read-only)":
    "اشترك في هذا التقويم عبر تقويم Google (للقراءة فقط)",
  "Making link…": "جارٍ إنشاء الرابط…",
  "Turn off link": "إيقاف الرابط",
  "Calendars that use the link get nothing more.": "لن يصل شيء بعد الآن إلى التقاويم التي تستخدم الرابط.",
  "Link copied. If Google shows an error, paste it under Other calendars → From URL.":
    "نُسخ الرابط. إذا أظهر Google خطأً، فالصقه ضمن تقاويم أخرى ← من عنوان URL.",
  "If Google shows an error, paste this link under Other calendars → From URL:":
    "إذا أظهر Google خطأً، فالصق هذا الرابط ضمن تقاويم أخرى ← من عنوان URL:",
  "Link of this calendar": "رابط هذا التقويم",
  "Calendar links need a workspace that syncs to the cloud":
    "تحتاج روابط التقويم إلى مساحة عمل تتزامن مع السحابة",
  "Your workspace is end-to-end encrypted, so Google cannot read it. To share this calendar, Ruvel keeps a readable copy of its titles and dates on the server and updates it after you edit them. Everything else stays encrypted. Continue?":
    "مساحة عملك مشفّرة من طرف إلى طرف، لذلك لا يستطيع Google قراءتها. لمشاركة هذا التقويم، يحتفظ Ruvel على الخادم بنسخة مقروءة من عناوينه وتواريخه ويحدّثها بعد تعديلك لها. ويبقى كل ما عدا ذلك مشفّراً. هل تريد المتابعة؟",

  // Written into pages that come from Notion
  "Notion import": "استيراد Notion",
  Details: "التفاصيل",
};
