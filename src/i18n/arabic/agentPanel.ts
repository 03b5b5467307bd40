import { countedTexts } from "./addonTexts/countedTexts.ts";

/** The agent's panel, its cards, and the first build of a workspace. */
export const agentPanelTexts: Record<string, string> = {
  // The panel and its launcher
  "Ruvel agent": "وكيل Ruvel",
  "Resize Ruvel agent": "تغيير عرض وكيل Ruvel",
  Agent: "الوكيل",
  "Approve change": "الموافقة على التغيير",
  "The agent is waiting for you to approve a change": "ينتظر الوكيل موافقتك على تغيير",
  "The agent is working": "الوكيل يعمل",
  "Ruvel agent: build databases, dashboards and pages": "وكيل Ruvel: ابنِ قواعد بيانات ولوحات معلومات وصفحات",
  "New chat": "محادثة جديدة",
  "Previous chats": "المحادثات السابقة",
  "Agent settings": "إعدادات الوكيل",
  "Minimize agent": "تصغير الوكيل",
  "Minimize (keeps working)": "تصغير (يواصل العمل)",

  Chat: "المحادثة",

  // An empty chat
  "What should we build?": "ماذا نبني؟",
  "Tell me what to build. I make linked databases, rollups, formulas, dashboards and pages, and show you each change before it happens.":
    "أخبرني بما تريد بناءه. أنشئ قواعد بيانات مرتبطة وتلخيصات ومعادلات ولوحات معلومات وصفحات، وأعرض عليك كل تغيير قبل أن يحدث.",
  "Build an e-learning system: courses, students, enrollments, coaching sessions, with revenue per course":
    "ابنِ نظام تعليم إلكتروني: دورات وطلاب وتسجيلات وجلسات تدريب، مع دخل كل دورة",
  "Make a beautiful income & expense tracker with categories, monthly charts and totals":
    "أنشئ سجلاً جميلاً للدخل والمصروفات بفئات ورسوم بيانية شهرية ومجاميع",
  "Turn my databases into a dashboard with charts": "حوّل قواعد بياناتي إلى لوحة معلومات فيها رسوم بيانية",

  // What the agent does
  "Searching your pages": "البحث في صفحاتك",
  "Searching the web": "البحث في الويب",
  "Deleting rows": "حذف صفوف",
  "Undoing my last change": "التراجع عن آخر تغيير أجريته",
  "Reading a page": "قراءة صفحة",
  "Looking at your databases": "الاطلاع على قواعد بياناتك",
  Building: "البناء",
  "Changing a database": "تغيير قاعدة بيانات",
  "Adding a dashboard": "إضافة لوحة معلومات",
  "Writing a page": "كتابة صفحة",
  "Adding to a page": "الإضافة إلى صفحة",
  "Changing rows": "تغيير صفوف",
  "Editing a page": "تعديل صفحة",
  "Changing a dashboard": "تغيير لوحة معلومات",
  "Changing views": "تغيير طرق العرض",
  "Reply was too long; splitting it up": "كان الرد طويلاً جداً؛ يجري تقسيمه",
  Cancelled: "أُلغي",
  Stopped: "أُوقف",
  "A step didn’t work.": "لم تنجح إحدى الخطوات.",
  "A step didn’t work; trying again.": "لم تنجح إحدى الخطوات؛ تجري المحاولة مجدداً.",
  "Thinking…": "يفكّر…",
  "Writing the plan… {0} characters": "جارٍ كتابة الخطة… عدد الأحرف: {0}",

  // After a run
  Sources: "المصادر",
  "Done. The changed page is open.": "تم. الصفحة التي تغيّرت مفتوحة.",
  "Carry on from where the agent stopped": "المتابعة من حيث توقف الوكيل",
  "Undo last change": "التراجع عن آخر تغيير",
  "There is no change of mine left to undo.": "لم يبقَ تغيير أجريته لأتراجع عنه.",
  "Those pages were edited after my change, so I can't undo it safely. Use Ctrl+Z (Cmd+Z) or change them back by hand.":
    "عُدّلت تلك الصفحات بعد تغييري، لذلك لا أستطيع التراجع عنه بأمان. استخدم Ctrl+Z (أو Cmd+Z) أو أعدها يدوياً.",
  "This chat:": "هذه المحادثة:",
  "{0} tokens": "الرموز: {0}",
  "{0} tokens · {1}": "الرموز: {0} · {1}",
  "{0} tokens · at least {1}": "الرموز: {0} · {1} على الأقل",
  "This provider doesn't report prices, so only tokens are counted for some calls.":
    "لا يذكر هذا المزوّد الأسعار، لذلك تُحسب الرموز وحدها لبعض الطلبات.",
  "What this chat has used, from the provider's token counts.":
    "ما استهلكته هذه المحادثة بحسب عدّ المزوّد للرموز.",
  "Send this error to Ruvel": "إرسال هذا الخطأ إلى Ruvel",
  "Sent to the Ruvel team. Thank you.": "أُرسل إلى فريق Ruvel. شكراً لك.",
  "Sends the error, your last request and the failed steps to help us improve Ruvel AI. Nothing else from your notes.":
    "يُرسل الخطأ وطلبك الأخير والخطوات التي لم تنجح لمساعدتنا على تحسين ذكاء Ruvel، ولا شيء غير ذلك من ملاحظاتك.",
  "Could not send the report": "تعذّر إرسال البلاغ",

  // The message box
  "Message the agent": "رسالة إلى الوكيل",
  "Build me…": "ابنِ لي…",
  "Ask for a change…": "اطلب تغييراً…",
  "This workspace is read-only": "مساحة العمل هذه للقراءة فقط",
  "Dictate: speak your request": "الإملاء: انطق طلبك",
  "Stop dictating": "إيقاف الإملاء",
  "Stop and add what you said": "الإيقاف وإضافة ما قلته",
  Stop: "إيقاف",
  "Work in": "العمل في",
  "A new page": "صفحة جديدة",
  "With no page picked, the agent makes a new top-level page":
    "إن لم تُختر صفحة، ينشئ الوكيل صفحة جديدة في المستوى الأعلى",
  "Remove picked page": "إزالة الصفحة المختارة",
  "Make a new page instead": "إنشاء صفحة جديدة بدلاً منها",
  ...countedTexts("# blocks", ["كتلة واحدة", "كتلتان", "# كتل", "# كتلة", "# كتلة"]),
  "The agent changes only these blocks": "يغيّر الوكيل هذه الكتل وحدها",
  "Clear selected blocks": "إلغاء تحديد الكتل",
  "Work on the whole page": "العمل في الصفحة كلها",
  "Pick a page to work in": "اختيار صفحة للعمل فيها",
  "Search pages…": "البحث في الصفحات…",
  "Open now": "مفتوحة الآن",
  "No pages match.": "لا صفحات مطابقة.",

  // Previous chats
  "No saved chats yet. Chats are kept in your account and open on every device you sign in on.":
    "لا محادثات محفوظة بعد. تُحفظ المحادثات في حسابك وتُفتح على كل جهاز تسجّل الدخول منه.",
  "No saved chats yet. Chats are kept on this device from now on.":
    "لا محادثات محفوظة بعد. تُحفظ المحادثات على هذا الجهاز من الآن.",
  "Needs approval": "تنتظر الموافقة",
  Working: "تعمل",
  "Delete chat": "حذف المحادثة",
  "Delete chat {0}": "حذف المحادثة {=0}",

  // How the agent runs
  "How the agent runs": "كيف يعمل الوكيل",
  "Nothing to set up.": "لا شيء لإعداده.",
  "Sign in to use Ruvel AI, or use your own API key.":
    "سجّل الدخول لاستخدام ذكاء Ruvel، أو استخدم مفتاح API خاصاً بك.",
  "You can only read this workspace, so Ruvel AI can't work here. Use your own API key.":
    "يمكنك قراءة مساحة العمل هذه فقط، لذا لا يعمل ذكاء Ruvel فيها. استخدم مفتاح API خاصاً بك.",
  "Ruvel AI answers through the cloud. Turn on cloud sync for your notes, or use your own API key.":
    "يجيب ذكاء Ruvel عبر السحابة. فعّل المزامنة السحابية لملاحظاتك، أو استخدم مفتاح API خاصاً بك.",
  "Your own API key": "مفتاح API خاص بك",
  "Claude, ChatGPT, Gemini and more. You pay the provider.":
    "Claude وChatGPT وGemini وغيرها. تدفع أنت للمزوّد.",
  "The agent uses your own AI account. Your key stays on this device and is sent only to the provider you pick.":
    "يستخدم الوكيل حسابك الخاص لدى مزوّد الذكاء الاصطناعي. يبقى مفتاحك على هذا الجهاز ولا يُرسل إلا إلى المزوّد الذي تختاره.",
  Provider: "المزوّد",
  "API key": "مفتاح API",
  "Paste your key": "الصق مفتاحك",
  "Get a key": "الحصول على مفتاح",
  Model: "النموذج",
  "Other…": "نموذج آخر…",
  "Default ({0})": "الافتراضي ({0})",
  "Fast model for writing help (Ctrl+J)": "نموذج سريع للمساعدة في الكتابة (Ctrl+J)",
  "Model for changes after the first build": "نموذج التغييرات بعد البناء الأول",
  "A chat builds with the main model, then uses this one for edits. A smaller model here costs far less.":
    "تبني المحادثة بالنموذج الرئيسي، ثم تستخدم هذا النموذج للتعديلات. النموذج الأصغر هنا أقل كلفة بكثير.",
  Effort: "الجهد",
  "Low: cheapest": "منخفض: الأقل كلفة",
  "High: most careful": "مرتفع: الأكثر عناية",
  "How hard the model thinks on changes after a chat's first build. First builds always use Default, so they come out complete. Lower costs less. If calls fail, set it back to Default: not every model accepts it.":
    "مقدار تفكير النموذج في التغييرات بعد أول بناء في المحادثة. يستخدم البناء الأول الخيار الافتراضي دائماً حتى يأتي كاملاً. الأقل أرخص. إن فشلت الطلبات فأعده إلى الافتراضي، فليس كل نموذج يقبله.",
  "Let it search the web when it needs facts": "السماح له بالبحث في الويب حين يحتاج إلى معلومات",

  // The card: what a change would do
  Apply: "تطبيق",
  in: "في",
  "Puts the workspace back as it was before my last change.":
    "يعيد مساحة العمل كما كانت قبل آخر تغيير أجريته.",
  "full width": "عرض كامل",
  "Property:": "خاصية:",
  "Row:": "صف:",
  "Written page:": "صفحة مكتوبة:",
  "View:": "طريقة عرض:",
  "Moved:": "نُقل:",
  "and {0} more": "و{0} غيرها",
  "and {0} more rows": "وصفوف أخرى عددها {0}",
  "Dashboard layout": "ترتيب لوحة المعلومات",
  "{0} (new)": "{0} (جديد)",
  "{0} (changed)": "{0} (تغيّر)",

  // What a change makes, in a line each
  ...countedTexts("# pages", ["صفحة واحدة", "صفحتان", "# صفحات", "# صفحة", "# صفحة"]),
  ...countedTexts("# databases", [
    "قاعدة بيانات واحدة",
    "قاعدتا بيانات",
    "# قواعد بيانات",
    "# قاعدة بيانات",
    "# قاعدة بيانات",
  ]),
  ...countedTexts("# relations", ["علاقة واحدة", "علاقتان", "# علاقات", "# علاقة", "# علاقة"]),
  ...countedTexts("# rollups", ["تلخيص واحد", "تلخيصان", "# تلخيصات", "# تلخيصاً", "# تلخيص"]),
  ...countedTexts("# formulas", ["معادلة واحدة", "معادلتان", "# معادلات", "# معادلة", "# معادلة"]),
  ...countedTexts("# rows", ["صف واحد", "صفان", "# صفوف", "# صفاً", "# صف"]),
  ...countedTexts("# views", ["طريقة عرض واحدة", "طريقتا عرض", "# طرق عرض", "# طريقة عرض", "# طريقة عرض"]),
  ...countedTexts("# modules", ["وحدة واحدة", "وحدتان", "# وحدات", "# وحدة", "# وحدة"]),
  "1 page: {0}": "صفحة واحدة: {0}",
  "Not linked, no row with that title: {0}": "لم يُربط، لا صف بهذا العنوان: {0}",
  "Not linked, as the property links to one row only: {0}": "لم يُربط، لأن الخاصية ترتبط بصف واحد فقط: {0}",
  "Left out, not valid for the property: {0}": "تُرك لأنه لا يناسب الخاصية: {0}",
  "Locked, so not deleted: {0}": "لم يُحذف لأنه مقفل: {0}",
  "Not found: {0}": "غير موجود: {0}",
  "Changed properties: {0}": "الخصائص التي تتغيّر: {0}",
  "Rename “{0}” to “{1}”": "تغيير اسم «{0}» إلى «{1}»",
  "Change {0} row in “{1}”: {2}": "تغيير صف واحد في «{1}»: {2}",
  "Change {0} rows in “{1}”: {2}": "تغيير صفوف في «{1}» عددها {0}: {2}",
  "Delete {0} row from “{1}”: {2}": "حذف صف واحد من «{1}»: {2}",
  "Delete {0} rows from “{1}”: {2}": "حذف صفوف من «{1}» عددها {0}: {2}",
  "{0} block moved into columns": "نُقلت كتلة واحدة إلى أعمدة",
  "{0} blocks moved into columns": "كتل نُقلت إلى أعمدة: {0}",
  "Page set to full width": "تصبح الصفحة بعرض كامل",
  "Icon {0}": "الأيقونة {0}",
  "Remove the icon": "إزالة الأيقونة",
  "New cover": "غلاف جديد",
  "Remove the cover": "إزالة الغلاف",
  "Rewrite “{0}”": "إعادة كتابة «{0}»",
  "Delete “{0}”": "حذف «{0}»",
  "Add before “{0}”": "الإضافة قبل «{0}»",
  "Add after “{0}”": "الإضافة بعد «{0}»",
  "Remove “{0}”": "إزالة «{0}»",
  "Remove {0} views called “{1}”": "إزالة طرق عرض باسم «{1}»، عددها {0}",
  "“{0}” stays as it is": "يبقى «{0}» كما هو",
  "“{0}” in “{1}” becomes the other side of “{2}”": "تصبح «{0}» في «{1}» الطرف الآخر للعلاقة «{2}»",
  "Download a cover from {0}": "تنزيل غلاف من {0}",
  "Change “{0}”": "تغيير «{0}»",
  "Views of “{0}”: {1}": "طرق عرض «{0}»: {1}",
  "Text added to the page": "يُضاف نص إلى الصفحة",
  "Moves “{0}” to the trash": "ينقل «{0}» إلى سلة المحذوفات",

  // The first build of a workspace
  "What do you want to manage?": "ماذا تريد أن تدير؟",
  "Describe it in your own words. Ruvel builds the system: linked databases, sample rows and a dashboard.":
    "صِفه بكلماتك. يبني Ruvel النظام: قواعد بيانات مرتبطة وصفوفاً تجريبية ولوحة معلومات.",
  "Kept. Ruvel builds it as soon as you're connected.": "حُفظ. يبنيه Ruvel فور اتصالك.",
  "You're offline. Write it anyway: Ruvel keeps it and builds it once you're connected.":
    "أنت غير متصل. اكتبه على أي حال: يحفظه Ruvel ويبنيه حين تتصل.",
  "A phone shop: stock, sales and who owes me": "محل هواتف: المخزون والمبيعات ومن لي عليه دين",
  "My shop: stock, sales and customers who owe me": "محلي: المخزون والمبيعات وديون الزبائن",
  "My school or centre: students, classes and fees": "مدرستي أو مركزي: الطلاب والصفوف والرسوم",
  "My clinic: patients and appointments": "عيادتي: المرضى والمواعيد",
  "My tutoring: students, sessions and payments": "دروسي الخصوصية: الطلاب والجلسات والمدفوعات",
  "My exams: subjects, a revision plan and deadlines": "امتحاناتي: المواد وخطة المراجعة والمواعيد",
  "My money: income, expenses and a monthly budget": "أموالي: الدخل والمصروفات وميزانية شهرية",
  "Start with sample pages": "البدء بصفحات تجريبية",
  "First build": "البناء الأول",
  "Built from": "بُني من",
  "The rows are samples to show how it works.": "هذه صفوف تجريبية توضّح لك كيف يعمل.",
  "Clear samples": "حذف الصفوف التجريبية",
};
