/** The add-on host, and what the add-ons of this repository say. */
export const addonTexts: Record<string, string> = {
  // Frames
  "This view is not available": "طريقة العرض هذه غير متاحة",
  "Its add-on is turned off or still loading.": "إضافته متوقفة أو ما زالت قيد التحميل.",
  "Back to the page": "العودة إلى الصفحة",
  "{0} stopped working": "توقّفت إضافة {0} عن العمل",
  "“{0}” is locked with your notes password.": "«{0}» مقفلة بكلمة مرور ملاحظاتك.",
  "{0} stopped working: {1}": "توقّفت إضافة {0} عن العمل: {1}",
  "Made with {0}": "أُنشئ بإضافة {0}",
  "Installing…": "جارٍ التثبيت…",
  "{0} could not start: {1}": "تعذّر تشغيل {0}: {1}",
  "Turn on {0}": "تشغيل {0}",
  "{0} is not available here": "{0} غير متاحة هنا",
  "Install to edit": "التثبيت للتعديل",

  // Installing
  "This add-on is not in the catalog": "هذه الإضافة ليست في فهرس الإضافات",
  "{0} needs a newer version of Ruvel": "تحتاج {0} إلى إصدار أحدث من Ruvel",
  "Could not install {0}": "تعذّر تثبيت {0}",
  "Could not download {0}": "تعذّر تنزيل {0}",
  "The add-on catalog answered {0}": "ردّ فهرس الإضافات بالرمز {0}",
  "Could not reach the add-on catalog": "تعذّر الوصول إلى فهرس الإضافات",
  "Needs a newer version of Ruvel": "تحتاج إلى إصدار أحدث من Ruvel",

  // The pane and the banner
  "Built into Ruvel and on for everyone. Turn one off here if you don't use it; pages keep a picture of its content, so nothing disappears.":
    "مدمجة في Ruvel ومفعّلة للجميع. أوقف ما لا تستخدمه هنا، وتحتفظ الصفحات بصورة من محتواه فلا يختفي شيء.",
  "Loading add-ons…": "جارٍ تحميل الإضافات…",
  "Built in": "مدمجة",
  "{0} (+{1} only if needed)": "{0} (و{1} عند الحاجة فقط)",
  "Required by {0}": "مطلوبة في {0}",
  "Could not start: {0}": "تعذّر التشغيل: {0}",
  "Needs a newer version of Ruvel.": "تحتاج إلى إصدار أحدث من Ruvel.",
  "Removing…": "جارٍ الإزالة…",
  Install: "تثبيت",
  "Update to {0}": "التحديث إلى {0}",
  "Turn on": "تشغيل",
  Uninstall: "إزالة التثبيت",
  "Ask everyone in {0} to install it": "اطلب من الجميع في {=0} تثبيتها",
  "Could not save": "تعذّر الحفظ",
  "{0} uses {1}. Install them to see and edit that content.":
    "تستخدم {0} الإضافات {1}. ثبّتها لترى محتواها وتعدّله.",
  "{0} uses {1}. Install it to see and edit that content.":
    "تستخدم {0} الإضافة {1}. ثبّتها لترى محتواها وتعدّله.",

  // The gallery
  "Insert a module or layout": "إدراج وحدة أو تخطيط",
  "Search modules": "ابحث في الوحدات",
  "Search layouts": "ابحث في التخطيطات",
  Layouts: "التخطيطات",
  Modules: "الوحدات",
  "Layouts can't go inside a column": "لا يمكن وضع التخطيطات داخل عمود",
  "No modules match “{0}”.": "لا توجد وحدات تطابق «{0}».",
  "No layouts match “{0}”.": "لا توجد تخطيطات تطابق «{0}».",
  Needs: "تحتاج إلى",
  Fits: "تناسب",
  "¼ column and wider": "ربع عمود فأوسع",
  "½ column and wider": "نصف عمود فأوسع",
  "Type to search · arrows to move · ↵ to insert · Tab to switch · Esc to close":
    "اكتب للبحث · الأسهم للتنقل · ↵ للإدراج · Tab للتبديل · Esc للإغلاق",
  "Type to search · arrows to move · ↵ to insert · Esc to close":
    "اكتب للبحث · الأسهم للتنقل · ↵ للإدراج · Esc للإغلاق",

  // The modules of dashboards
  "Live, read-only dashboard tiles from your databases: a countdown, a number, progress, today's agenda and a clock. Type /// on an empty line to add one, or a column layout to hold them.":
    "وحدات حيّة للعرض فقط من قواعد بياناتك: عد تنازلي ورقم وتقدم وجدول أعمال اليوم وساعة. اكتب /// في سطر فارغ لإضافة وحدة، أو تخطيط أعمدة يضمّها.",
  "A live dashboard tile from your databases": "وحدة حيّة من قواعد بياناتك",
  Countdown: "عد تنازلي",
  "Days left until the next date in a database.": "الأيام الباقية حتى أقرب تاريخ في قاعدة بيانات.",
  "a date property": "خاصية تاريخ",
  "A count, sum or average of a property.": "عدد أو مجموع أو متوسط لخاصية.",
  "a database": "قاعدة بيانات",
  Progress: "التقدم",
  "How much is done, as a ring or a bar.": "ما أُنجز، في حلقة أو شريط.",
  "a checkbox, status or number": "خانة اختيار أو حالة أو رقم",
  "Everything due today across your databases.": "كل ما يُستحق اليوم في قواعد بياناتك.",
  "databases with dates": "قواعد بيانات فيها تواريخ",
  Clock: "الساعة",
  "The time, the date and how much of the day has passed.": "الوقت والتاريخ وما مضى من اليوم.",
  nothing: "لا شيء",
  "The next 7 or 30 days as a strip, with what falls on each.":
    "الأيام السبعة أو الثلاثون القادمة في شريط، وما يقع في كل منها.",
  "Habit grid": "شبكة العادات",
  "Your streak, and every day you kept it, as a grid.": "أيامك المتتالية، وكل يوم التزمت فيه، في شبكة.",
  "a date and a checkbox, or daily notes": "تاريخ وخانة اختيار، أو ملاحظات يومية",
  Breakdown: "التوزيع",
  "How rows split across a select, status or person.":
    "كيف تتوزع الصفوف على الاختيارات أو الحالات أو الأشخاص.",
  "a select, status or person": "اختيار أو حالة أو شخص",
  Spotlight: "تحت الضوء",
  "One record as a card: pinned, newest, or a new one each day.":
    "صف واحد في بطاقة: مثبّت، أو الأحدث، أو صف جديد كل يوم.",
  Launcher: "روابط سريعة",
  "Quick links to favorites, recent pages or pages you pick.":
    "روابط إلى المفضلة أو الصفحات الأخيرة أو صفحات تختارها.",

  // The graph of pages
  "See your whole workspace as a living map: pages, subpages, links, mentions, databases and the people and days they touch. Click any dot to open it. Add a Connections block to see the map around one page.":
    "شاهد مساحة عملك كلها خريطة حيّة: الصفحات وما بداخلها، والروابط والإشارات وقواعد البيانات، ومن تذكرهم وما تذكره من أيام. انقر أي نقطة لفتحها، وأضف كتلة الروابط لترى ما حول صفحة واحدة.",
  Connections: "الروابط",
  "A map of what this page links to": "خريطة لما ترتبط به هذه الصفحة",

  // Study
  "Study spaces for a course, a book, a skill or notes worth keeping. Cards you write inside your notes (Question :: Answer, ==highlights==, toggles that ask a question) come back for review just before you'd forget them, and five of your highlights come back each day.":
    "مساحات لدراسة مقرّر أو كتاب أو مهارة أو ملاحظات تستحق الحفظ. البطاقات التي تكتبها داخل ملاحظاتك (سؤال :: جواب، و==تمييز==، وقوائم قابلة للطي تطرح سؤالاً) تعود إليك قبيل أن تنساها، وتعود خمسة من مقتطفاتك كل يوم.",
  "Study space": "مساحة دراسة",
  "Turn this page into a space you learn from": "اجعل هذه الصفحة مساحة تتعلم منها",
  "Daily highlights": "مقتطفات يومية",
  "Five passages from your study spaces, new each day": "خمسة مقاطع من مساحات دراستك، تتجدد كل يوم",

  // Whiteboard
  Whiteboard: "السبورة",
  "Hand-drawn whiteboards, sketches and diagrams inside your pages, with a hand-drawn Arabic font. The full editor, saved and synced with the page.":
    "سبورات ورسوم ومخططات بخط اليد داخل صفحاتك، مع خط عربي يدوي. محرّر كامل يُحفظ رسمه ويُزامَن مع الصفحة.",
  "Whiteboard drawing": "رسم على السبورة",
  "Sketch a diagram or whiteboard": "ارسم مخططاً أو فكرة",
  "Opening {0}…": "جارٍ فتح {0}…",
  "Click to draw · double-click for full screen": "انقر للرسم · انقر مرتين لملء الشاشة",
  "View drawing": "مشاهدة الرسم",
  "Open full screen": "فتح بملء الشاشة",
  Drawing: "رسم",
  "Empty drawing": "رسم فارغ",
  "Click to start drawing": "انقر لبدء الرسم",
  "The drawing board could not be fetched. Check your connection.":
    "تعذّر جلب لوحة الرسم. تحقّق من اتصالك بالإنترنت.",
};
