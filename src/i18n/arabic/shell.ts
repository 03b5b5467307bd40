/** Sidebar, rail, title bar, settings and what else stands around a page. */
export const shellTexts: Record<string, string> = {
  // Sidebar
  Rename: "إعادة تسمية",
  "Open in new tab": "فتح في لسان جديد",
  "Open in new window": "فتح في نافذة جديدة",

  "Update Ruvel": "تحديث Ruvel",
  "Version {0} is ready. Your notes stay as they are.": "الإصدار {0} جاهز. ستبقى ملاحظاتك كما هي.",
  Later: "لاحقاً",
  Update: "تحديث",

  // What a change took away
  "Deleted “{0}”": "تم حذف «{0}»",
  "Deleted {0} rows": "صفوف حُذفت: {0}",
  "Emptied “{0}”": "أُفرغت «{0}»",

  // Workspaces
  "Private · synced to cloud": "خاصة · متزامنة مع السحابة",
  "Private · on this device": "خاصة · على هذا الجهاز",
  "{0} · {1} member": "{0} · عضو واحد",
  "{0} · {1} members": "{0} · الأعضاء: {1}",
  "It moves with its subpages and opens there. A copy stays in this workspace's Trash.":
    "تُنقل مع صفحاتها الفرعية وتُفتح هناك. تبقى نسخة في سلة المحذوفات هنا.",
  "It moves with its subpages and opens there. Other members open what is locked with their own notes password, and the server can read it. A copy stays in this workspace's Trash.":
    "تُنقل مع صفحاتها الفرعية وتُفتح هناك. يفتح الأعضاء الآخرون ما هو مقفل منها بكلمات مرور ملاحظاتهم، ويستطيع الخادم قراءته. تبقى نسخة في سلة المحذوفات هنا.",
  "Other members open it there with their own notes password, and the server can read it.":
    "يفتحه الأعضاء الآخرون هناك بكلمات مرور ملاحظاتهم، ويستطيع الخادم قراءته.",
  "Invite members": "دعوة أعضاء",
  "New workspace": "مساحة عمل جديدة",

  // Templates and trash
  "Workspace templates": "قوالب مساحة العمل",
  "Everyone in {0} can use these.": "يمكن لكل من في {=0} استخدامها.",
  "Copy template link": "نسخ رابط القالب",
  "Use for…": "استخدام في…",
  "Copy to…": "نسخ إلى…",
  "Use for": "استخدام في",
  "Copy to": "نسخ إلى",
  "New rows start from this template": "تبدأ الصفوف الجديدة من هذا القالب",
  "Save any page as a template from its ••• menu, or start one here.":
    "احفظ أي صفحة كقالب من قائمتها •••، أو ابدأ قالباً من هنا.",
  "New template": "قالب جديد",
  "Search pages in Trash": "ابحث في سلة المحذوفات",
  "Delete forever": "حذف نهائي",
  "No pages match": "لا توجد صفحات مطابقة",
  "Deleted pages appear here": "تظهر الصفحات المحذوفة هنا",
  "Empty Trash": "إفراغ سلة المحذوفات",
  "Permanently delete every page in Trash?": "هل تريد حذف كل صفحات سلة المحذوفات نهائياً؟",
  "Delete “{0}” forever?": "هل تريد حذف «{0}» نهائياً؟",
  "This cannot be undone.": "لا يمكن التراجع عن هذا.",
  "just now": "الآن",
  "· with {0} subpage": "· معها صفحة فرعية",
  "· with {0} subpages": "· الصفحات الفرعية: {0}",

  // Rail
  "Get support": "الحصول على الدعم",
  "Send feedback": "إرسال رأيك",
  All: "الكل",
  Unread: "غير المقروء",
  "Mark all as read": "تحديد الكل كمقروء",
  "Mark as read": "تحديد كمقروء",
  "Mark as unread": "تحديد كغير مقروء",
  "You're all caught up.": "لا جديد لديك.",
  "Nothing here yet.": "لا شيء هنا بعد.",
  "Reminders, mentions and assignments show up here. Type @ in a page to add one.":
    "تظهر هنا التذكيرات والإشارات إليك وما يُسند إليك. اكتب @ في أي صفحة لإضافة تذكير أو إشارة.",

  // Title bar and tabs
  Minimize: "تصغير",
  Maximize: "تكبير",
  "Open in Ruvel's desktop app": "الفتح في تطبيق Ruvel لسطح المكتب",
  "Open in Ruvel's desktop app?": "هل تريد الفتح في تطبيق Ruvel لسطح المكتب؟",
  'Allow "Open Ruvel" in the box at the top of your browser.':
    "اسمح بفتح Ruvel في المربع الظاهر أعلى المتصفح.",
  "Don't have the app?": "ليس لديك التطبيق؟",
  "Always open in app": "الفتح في التطبيق دائماً",
  "Open in app": "فتح في التطبيق",

  // Settings
  Account: "الحساب",
  Workspace: "مساحة العمل",
  Help: "المساعدة",
  Preferences: "التفضيلات",
  Notifications: "الإشعارات",
  "Voice notes": "الملاحظات الصوتية",
  "AI connectors": "موصلات الذكاء الاصطناعي",
  Integrations: "عمليات التكامل",
  "Cloud sync & storage": "المزامنة السحابية والتخزين",
  "Private cloud": "سحابة خاصة",
  "Your notes on every device, encrypted with a password only you know, plus AI connectors for Claude, ChatGPT, Gemini and Grok in the browser and on your phone.":
    "ملاحظاتك على كل أجهزتك، مشفّرة بكلمة مرور لا يعرفها سواك، مع موصلات لـ Claude وChatGPT وGemini وGrok في المتصفح وعلى هاتفك.",
  "Cloud storage": "التخزين السحابي",
  "Unused, deleting soon": "غير مستخدم، سيُحذف قريباً",
  "{0} (kept 30 days, not counted)": "{0} (يُحتفظ به 30 يوماً ولا يُحتسب)",
  // Import, export and help
  "Shared with {0}": "مشتركة مع {=0}",
  "These pages are stored on the Ruvel server, so integrations and shared pages can reach them, and they sync between everyone who has access.":
    "تُحفظ هذه الصفحات على خادم Ruvel، فتصل إليها عمليات التكامل والصفحات المشتركة، وتتزامن بين كل من لديه حق الوصول.",
  "Your pages are saved on this device first, so they work offline, and sync encrypted to your Ruvel cloud.":
    "تُحفظ صفحاتك على هذا الجهاز أولاً فتعمل دون اتصال، ثم تتزامن مشفّرة مع سحابتك في Ruvel.",
  "Saved on this device": "محفوظة على هذا الجهاز",
  "Your pages are saved on this device and are not uploaded anywhere.":
    "تُحفظ صفحاتك على هذا الجهاز ولا تُرفع إلى أي مكان.",
  "{0} page in this workspace.": "صفحة واحدة في مساحة العمل هذه.",
  "{0} pages in this workspace.": "عدد الصفحات في مساحة العمل هذه: {0}.",
  "Open storage location": "فتح مكان التخزين",
  "Reveal workspace.json in File Explorer": "إظهار workspace.json في مستكشف الملفات",
  "Available in the desktop app": "متاح في تطبيق سطح المكتب",
  "Export a backup": "تصدير نسخة احتياطية",
  "Save all pages with their pictures as a JSON file. Attached files are not in it.":
    "احفظ كل الصفحات مع صورها في ملف JSON. ولا يضم الملفات المرفقة.",
  "Import a backup": "استيراد نسخة احتياطية",
  "Replace this workspace with a Ruvel backup": "استبدل مساحة العمل هذه بنسخة احتياطية من Ruvel",
  "Import from Notion": "استيراد من Notion",
  "Add pages from a Notion “Markdown & CSV” export (.zip)":
    "أضف صفحات من ملف ‎.zip صدّره Notion بصيغة «Markdown & CSV»",
  "User guide": "دليل المستخدم",
  "How to use every feature, with pictures": "كيف تستخدم كل ميزة، مع الصور",
  "Chat with our assistant, or a person from the Ruvel team": "تحدّث مع مساعدنا أو مع أحد أفراد فريق Ruvel",
  "Your requests by number, with every answer": "طلباتك بأرقامها مع كل الردود",
  Sales: "المبيعات",
  "Unlock your notes first: a backup holds every page for anybody to read.":
    "افتح قفل ملاحظاتك أولاً: تضم النسخة الاحتياطية كل الصفحات ويمكن لأي شخص قراءتها.",
  "Export page as Markdown": "تصدير الصفحة بصيغة Markdown",
  "A text file of this page": "ملف نصي لهذه الصفحة",

  "Free up space": "تحرير مساحة",
  "Files and pictures no page uses stop counting, and are deleted after 30 days unless something uses them again.":
    "الملفات والصور التي لا تستخدمها أي صفحة لن تُحتسب بعد الآن، وتُحذف بعد 30 يوماً ما لم تُستخدم من جديد.",
  "{0} unused file will be deleted in 30 days": "سيُحذف ملف واحد غير مستخدم بعد 30 يوماً",
  "{0} unused files will be deleted in 30 days": "ستُحذف الملفات غير المستخدمة بعد 30 يوماً. عددها: {0}",
  "Nothing to free up: every stored file is in use": "لا شيء لتحريره: كل ملف مخزَّن مستخدم",
  "Turn off cloud sync": "إيقاف المزامنة السحابية",
  "Turn cloud sync off from the Ruvel desktop app, where your notes stay on the device.":
    "أوقف المزامنة السحابية من تطبيق Ruvel لسطح المكتب، حيث تبقى ملاحظاتك على الجهاز.",
  "The encrypted cloud copy is deleted.": "ستُحذف النسخة السحابية المشفّرة.",
  "Your notes stay on this device, but your other devices and the web app stop syncing.":
    "تبقى ملاحظاتك على هذا الجهاز، لكن المزامنة ستتوقف على أجهزتك الأخرى وفي تطبيق الويب.",
  "Turn off cloud sync and delete the cloud copy of your notes?":
    "هل تريد إيقاف المزامنة السحابية وحذف النسخة السحابية من ملاحظاتك؟",
  "The notes on this device are kept.": "ستبقى الملاحظات المحفوظة على هذا الجهاز.",
  "Turn off": "إيقاف",
  "Cloud sync is off. Your notes are still on this device.":
    "أُوقفت المزامنة السحابية. ما زالت ملاحظاتك على هذا الجهاز.",
  "Open your personal workspace and wait until it has synced, then try again.":
    "افتح مساحة عملك الشخصية وانتظر حتى تكتمل مزامنتها، ثم حاول مرة أخرى.",
  "Some pictures or files could not be fetched from the cloud, so cloud sync was not turned off. Try again when online.":
    "تعذّر جلب بعض الصور أو الملفات من السحابة، لذلك لم تُوقَف المزامنة السحابية. حاول مرة أخرى عند الاتصال بالإنترنت.",
  "Import & export": "الاستيراد والتصدير",
  "Help & support": "المساعدة والدعم",
  Version: "الإصدار",
  "Check for updates": "البحث عن تحديثات",
  "Checking…": "جارٍ البحث…",
  "You're up to date": "لديك أحدث إصدار",
  "Downloading — you'll be asked to install": "جارٍ التنزيل، وسيُطلب منك التثبيت",
  "Updates come from where you installed Ruvel": "تأتي التحديثات من المكان الذي ثبّتّ منه Ruvel",
  "Couldn't check. Try again later": "تعذّر البحث. حاول لاحقاً",
  System: "النظام",
  "Match your device": "مثل جهازك",
  Light: "فاتحة",
  "Paper-like": "كالورق",
  Dark: "داكنة",
  "Low-light": "للإضاءة الخافتة",
  "Changes every menu, button and setting. Your pages stay as you wrote them.":
    "تتغيّر كل القوائم والأزرار والإعدادات. تبقى صفحاتك كما كتبتها.",
  "Text font": "خط النص",
  Default: "الافتراضي",
  Serif: "مذيّل",
  Mono: "ثابت العرض",
  "Used for the text of every page.": "يُستخدم لنص كل الصفحات.",
  "Interface size": "حجم الواجهة",
  "Also changes from the keyboard, anywhere in Ruvel. See Keyboard shortcuts.":
    "يتغيّر أيضاً من لوحة المفاتيح في أي مكان في Ruvel. راجع «اختصارات لوحة المفاتيح».",
  "Show save status": "إظهار حالة الحفظ",
  "“Saved” and “Syncing” in the title bar. Problems always show.":
    "تظهر «تم الحفظ» و«جارٍ المزامنة» في شريط العنوان. أما المشكلات فتظهر دائماً.",
  "Workspace name": "اسم مساحة العمل",
  "Workspace renamed": "تغيّر اسم مساحة العمل",
  "Your personal workspace is only yours.": "مساحة عملك الشخصية لك وحدك.",
  "It is saved on this device and synced to your cloud.": "وهي محفوظة على هذا الجهاز ومتزامنة مع سحابتك.",
  "It is saved on this device.": "وهي محفوظة على هذا الجهاز.",
  "Could not rename the workspace. Try again.": "تعذّر تغيير اسم مساحة العمل. حاول مرة أخرى.",
  "Transfer ownership": "نقل الملكية",
  "You become an admin.": "تصبح أنت مشرفاً.",
  "New owner": "المالك الجديد",
  "Choose a member…": "اختر عضواً…",
  Transfer: "نقل",
  "Make this person the owner of the workspace?": "هل تريد جعل هذا الشخص مالك مساحة العمل؟",
  "Ownership transferred": "انتقلت الملكية",
  "Leave workspace": "مغادرة مساحة العمل",
  "You will lose access to this workspace’s pages. An admin can invite you back.":
    "لن تتمكن من الوصول إلى صفحات مساحة العمل هذه. يمكن لمشرف أن يدعوك من جديد.",
  "Leave “{0}”?": "هل تريد مغادرة «{0}»؟",
  "You left {0}": "غادرت {=0}",
  "Delete workspace": "حذف مساحة العمل",
  "Permanently deletes every page and removes all members.": "يحذف كل الصفحات نهائياً ويزيل جميع الأعضاء.",
  "Permanently deletes this workspace and every page in it from this device. This cannot be undone.":
    "يحذف مساحة العمل هذه وكل صفحاتها من هذا الجهاز نهائياً. لا يمكن التراجع عن هذا.",
  "Type “{0}” to confirm": "اكتب «{0}» للتأكيد",
  "Workspace deleted": "حُذفت مساحة العمل",
  "Could not delete the workspace's pages. Try again.": "تعذّر حذف صفحات مساحة العمل. حاول مرة أخرى.",

  // People
  Owner: "مالك",
  Admin: "مشرف",
  Member: "عضو",
  Viewer: "مشاهد",
  "Full control of the workspace": "تحكّم كامل في مساحة العمل",
  "Manages members and the workspace": "يدير الأعضاء ومساحة العمل",
  "Can edit every page": "يمكنه تعديل كل الصفحات",
  "Can read every page": "يمكنه قراءة كل الصفحات",
  "Invite by email": "دعوة بالبريد الإلكتروني",
  "name@example.com": "name@example.com",
  Role: "الدور",
  Invite: "دعوة",
  "We emailed {0}. You can also share this one-time link:":
    "أرسلنا رسالة إلى {0}. يمكنك أيضاً مشاركة هذا الرابط الصالح لمرة واحدة:",
  "Share this one-time link with {0}. It works for 7 days:":
    "شارك هذا الرابط الصالح لمرة واحدة مع {0}. يعمل لمدة 7 أيام:",
  "Invitation link": "رابط الدعوة",
  "Could not copy automatically. Select the link and copy it.": "تعذّر النسخ تلقائياً. حدّد الرابط وانسخه.",
  "(you)": "(أنت)",
  "Role for {0}": "دور {=0}",
  "Remove {0} from “{1}”?": "هل تريد إزالة {=0} من «{1}»؟",
  "Remove {0}": "إزالة {0}",
  "Pending invitations": "دعوات معلّقة",
  "{0} · expires {1} · invited by {2}": "{0} · تنتهي في {1} · الداعي: {=2}",
  "{0} · expires {1}": "{0} · تنتهي في {1}",
  Resend: "إعادة الإرسال",
  "Send a fresh link": "إرسال رابط جديد",
  "Withdraw invitation": "سحب الدعوة",
  English: "English",

  // The workspace screen
  "Could not open this workspace.": "تعذّر فتح مساحة العمل هذه.",

  // New pages and shared templates
  "Search templates": "البحث في القوالب",
  "My templates": "قوالبي",
  "No templates match “{0}”.": "لا توجد قوالب تطابق «{0}».",
  "Start this page from": "ابدأ هذه الصفحة من",
  "Add template": "إضافة قالب",
  "Template from {0}": "قالب من {=0}",
  "Add to my templates": "إضافة إلى قوالبي",
  "A copy goes to your templates. Nothing else is shared either way.":
    "تُضاف نسخة إلى قوالبك. لا يُشارَك أي شيء آخر في الاتجاهين.",

  // Moving
  "Move page": "نقل الصفحة",
  "Move block": "نقل الكتلة",
  "Move database": "نقل قاعدة البيانات",
  "Move “{0}” to…": "نقل «{0}» إلى…",
  "Search for a page": "ابحث عن صفحة",
  "No pages match “{0}”": "لا توجد صفحات تطابق «{0}»",
  "Are you sure you want to move": "هل تريد حقاً نقل",
  into: "إلى",
  "You can undo this with {0}.": "يمكنك التراجع عن هذا بالمفتاحين {0}.",
  "You can undo this.": "يمكنك التراجع عن هذا.",
  Move: "نقل",

  // Notices
  "Moved “{0}” to “{1}”": "نُقلت «{0}» إلى «{1}»",
  "Block moved": "نُقلت الكتلة",
  "Blocks moved": "نُقلت الكتل",
  "Unlock the page first": "افتح قفل الصفحة أولاً",
  "{0} added with {1} linked pages": "أُضيفت {0} مع صفحات مرتبطة: {1}",
  "Template link copied": "نُسخ رابط القالب",
  "Template link copied. Attached files aren't included.": "نُسخ رابط القالب. لا يشمل الملفات المرفقة.",
  "Preparing {0} picture…": "جارٍ تجهيز الصورة…",
  "Preparing {0} pictures…": "جارٍ تجهيز الصور ({0})…",
  "Some pictures could not be fetched, so the link was not made. Try again when online.":
    "تعذّر جلب بعض الصور، فلم يُنشأ الرابط. حاول مرة أخرى عند الاتصال.",
  "That template could not be opened. Check your connection.": "تعذّر فتح ذلك القالب. تحقّق من اتصالك.",

  // Daily notes
  "One page a day. Press Today in the sidebar (Ctrl+Shift+D) to open today's note.":
    "صفحة لكل يوم. اضغط «اليوم» في شريط التنقل (Ctrl+Shift+D) لفتح ملاحظة اليوم.",
  "My daily template": "قالبي اليومي",
  "🎯 Today's top 3": "🎯 أهم ثلاثة أمور اليوم",
  "🙏 Grateful for": "🙏 أنا ممتن لـ",
  "📝 Notes": "📝 ملاحظات",
  "🌙 Evening reflection": "🌙 تأمل المساء",
  "What went well:": "ما سار على ما يرام:",
  "What I learned:": "ما تعلمته:",
  "Tomorrow I will:": "غداً سوف:",
  "Mood:": "المزاج:",
  "Daily notes are personal. Switch to your personal workspace to use them.":
    "الملاحظات اليومية شخصية. انتقل إلى مساحة عملك الشخصية لاستخدامها.",
  "New daily notes will start from this page. Edit it however you like.":
    "ستبدأ الملاحظات اليومية الجديدة من هذه الصفحة. عدّلها كما تحب.",
  "New daily notes will start blank": "ستبدأ الملاحظات اليومية الجديدة فارغة",
  "New daily notes will start from “{0}”": "ستبدأ الملاحظات اليومية الجديدة من «{0}»",
  "New rows in “{0}” will start from “{1}”": "ستبدأ الصفوف الجديدة في «{0}» من «{1}»",
  "Saved “{0}” to Templates": "حُفظت «{0}» في القوالب",
};
