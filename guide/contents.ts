/*
 * The table of contents of the guide. An article is a file `<slug>.md` in `en/` and one in `ar/`; until both are
 * there it is missing from all lists. Both tables hold the same articles in the same order.
 */

/** The name of the article's file, its title, and what it is about. */
export type Article = readonly [slug: string, title: string, blurb: string];
/**
 * A section has no key of its own, only a title in its language. To find the same section in the
 * other table, go by its place or by the slugs of its articles, never by the title. The order of
 * the articles is part of the data, since a tuple keeps no other sign of what comes first. The
 * readonly marks stop changes at compile time but do not freeze the lists while the program runs.
 */
export type Section = readonly [title: string, articles: readonly Article[]];

/**
 * Eight sections with 33 articles. The type checks the shape of an entry and nothing more: a slug
 * that is used twice, misspelt or absent from the other table compiles without a word. A slug is
 * also a file name, so "zen" stands for en/zen.md and ar/zen.md, and renaming it means changing
 * both tables and both files. Some titles and blurbs repeat facts about the app, such as the 22
 * property types or the list of views, and have to be changed by hand, here and in the Arabic
 * table, when those facts change.
 */
export const SECTIONS_EN: readonly Section[] = [
  [
    "Start here",
    [
      [
        "getting-started",
        "Install Ruvel and sign in",
        "Download the app, create an account and choose where your notes live.",
      ],
      ["interface", "A tour of the window", "The rail, the page list, tabs and the page itself."],
      ["navigation", "Search and move around", "Search, find in page, tabs, windows and going back."],
    ],
  ],
  [
    "Pages",
    [
      ["pages", "Create and organise pages", "New pages, templates, subpages, favorites and the Trash."],
      ["page-style", "Icons, covers and page style", "Make a page look the way you want."],
      [
        "page-tools",
        "History, locks, exports and publishing",
        "Restore old versions, lock pages, export, print and publish to the web.",
      ],
      ["comments", "Comments", "Talk about a page on the page."],
    ],
  ],
  [
    "Writing",
    [
      ["writing", "Write with blocks", "The slash menu, Markdown shortcuts and text formatting."],
      [
        "block-types",
        "Every text and layout block",
        "Headings, lists, toggles, callouts, code, tables and more.",
      ],
      ["media", "Images, video and files", "Pictures, embeds, bookmarks and attachments."],
      ["arranging", "Select, move and arrange", "Multi-select, drag and drop, and columns."],
      ["mentions", "Mentions, dates and reminders", "The @ menu, page links, the Inbox and daily notes."],
      ["buttons", "Buttons", "One click to insert blocks, add pages or open links."],
      ["zen", "Zen mode", "A quiet full-screen place to write."],
    ],
  ],
  [
    "Databases",
    [
      ["databases", "Database basics", "Create a database, add rows and open them as pages."],
      [
        "views",
        "Views: table, board, list, gallery, calendar, chart",
        "See the same rows in different ways.",
      ],
      ["filter-sort-group", "Filter, sort, group and calculate", "Focus on the rows that matter."],
      ["properties", "Every property type", "All 22 property types and their settings."],
      [
        "relations-formulas",
        "Relations, rollups and formulas",
        "Connect databases and calculate across them.",
      ],
      ["csv-calendar", "CSV and Google Calendar", "Move data in and out of a database."],
    ],
  ],
  [
    "Add-ons",
    [
      ["whiteboard", "Whiteboard drawings", "Hand-drawn diagrams inside a page."],
      ["graph", "The Graph", "Your whole workspace as a living map."],
      ["modules", "Dashboards and modules", "Live tiles that read your databases, laid out in rows."],
      [
        "study",
        "Study spaces and flashcards",
        "Turn notes into cards, review them before you forget, and see daily highlights.",
      ],
    ],
  ],
  [
    "AI and voice",
    [
      ["agent", "The Ruvel agent", "Ask for databases, dashboards and pages, and approve each change."],
      [
        "voice",
        "Voice notes and meetings",
        "Dictate instead of typing, keep voice notes, and get meeting transcripts.",
      ],
      ["connectors", "AI connectors", "Let Claude, ChatGPT, Gemini and others reach your notes."],
      [
        "integrations",
        "Integrations and the API",
        "Connect n8n, Make, Zapier or scripts to chosen pages with a key.",
      ],
    ],
  ],
  [
    "Cloud and sharing",
    [
      ["cloud-sync", "Private cloud and encryption", "Sync across devices with a notes password."],
      ["teams", "Connected workspaces", "For integrations and sharing, alone or with people you invite."],
    ],
  ],
  [
    "Settings and data",
    [
      ["settings", "Account and preferences", "Theme, font, size and your profile."],
      [
        "backup-import",
        "Backups and importing from Notion",
        "Keep a copy of your notes and bring others in.",
      ],
      ["shortcuts", "Keyboard shortcuts", "Every shortcut in one list."],
    ],
  ],
];

/**
 * Slugs stay in Latin letters and equal to the English ones, while titles and blurbs are
 * translated. Matching by place works only as long as both tables move together:
 * SECTIONS_EN[2][1][6][0] and SECTIONS_AR[2][1][6][0] are both "zen", and an article put into one
 * table alone would shift those after it. An editor may show the Arabic strings of one line in
 * swapped order because they run from right to left. What counts is the order in the file: slug,
 * title, blurb.
 */
export const SECTIONS_AR: readonly Section[] = [
  [
    "ابدأ هنا",
    [
      ["getting-started", "ثبّت Ruvel وسجّل الدخول", "نزّل التطبيق، وأنشئ حساباً، واختر أين تُحفظ ملاحظاتك."],
      ["interface", "جولة في النافذة", "الشريط الجانبي، وقائمة الصفحات، والألسنة، والصفحة نفسها."],
      ["navigation", "البحث والتنقل", "البحث، والبحث داخل الصفحة، والألسنة، والنوافذ، والرجوع."],
    ],
  ],
  [
    "الصفحات",
    [
      ["pages", "أنشئ صفحاتك ونظّمها", "صفحات جديدة، وقوالب، وصفحات فرعية، والمفضلة، وسلة المحذوفات."],
      ["page-style", "الأيقونات والأغلفة وشكل الصفحة", "اجعل الصفحة تبدو كما تريد."],
      [
        "page-tools",
        "السجل والقفل والتصدير والنشر",
        "استعد نسخاً قديمة، واقفل الصفحات، وصدّر، واطبع، وانشر على الويب.",
      ],
      ["comments", "التعليقات", "ناقش الصفحة على الصفحة نفسها."],
    ],
  ],
  [
    "الكتابة",
    [
      ["writing", "الكتابة بالكتل", "قائمة الشرطة المائلة، واختصارات Markdown، وتنسيق النص."],
      [
        "block-types",
        "كل كتل النص والتخطيط",
        "العناوين، والقوائم، والكتل القابلة للطي، والتنبيهات، والشيفرة، والجداول وغيرها.",
      ],
      ["media", "الصور والفيديو والملفات", "الصور، والتضمينات، والإشارات المرجعية، والمرفقات."],
      ["arranging", "التحديد والنقل والترتيب", "تحديد عدة كتل، والسحب والإفلات، والأعمدة."],
      [
        "mentions",
        "الإشارات والتواريخ والتذكيرات",
        "قائمة @، وروابط الصفحات، وصندوق الوارد، والملاحظات اليومية.",
      ],
      ["buttons", "الأزرار", "نقرة واحدة لإدراج كتل أو إضافة صفحات أو فتح روابط."],
      ["zen", "وضع التركيز (Zen)", "مكان هادئ بملء الشاشة للكتابة."],
    ],
  ],
  [
    "قواعد البيانات",
    [
      ["databases", "أساسيات قواعد البيانات", "أنشئ قاعدة بيانات، وأضف صفوفاً، وافتحها كصفحات."],
      ["views", "طرق العرض: جدول، لوحة، قائمة، معرض، تقويم، رسم بياني", "شاهد الصفوف نفسها بطرق مختلفة."],
      ["filter-sort-group", "التصفية والفرز والتجميع والحساب", "ركّز على الصفوف المهمة."],
      ["properties", "كل أنواع الخصائص", "أنواع الخصائص الـ 22 كلها وإعداداتها."],
      ["relations-formulas", "العلاقات والتلخيصات والمعادلات", "اربط قواعد البيانات واحسب عبرها."],
      ["csv-calendar", "ملفات CSV وتقويم Google", "انقل البيانات إلى قاعدة البيانات ومنها."],
    ],
  ],
  [
    "الإضافات",
    [
      ["whiteboard", "رسومات السبورة", "مخططات مرسومة باليد داخل الصفحة."],
      ["graph", "الخريطة (Graph)", "مساحة عملك كلها كخريطة حية."],
      ["modules", "لوحات المعلومات والوحدات", "مربعات حية تقرأ قواعد بياناتك، مرتبة في صفوف."],
      [
        "study",
        "مساحات الدراسة والبطاقات التعليمية",
        "حوّل ملاحظاتك إلى بطاقات، وراجعها قبل أن تنساها، وشاهد أبرز ما يهمك يومياً.",
      ],
    ],
  ],
  [
    "الذكاء الاصطناعي والصوت",
    [
      ["agent", "وكيل Ruvel", "اطلب قواعد بيانات ولوحات وصفحات، ووافق على كل تغيير."],
      [
        "voice",
        "الملاحظات الصوتية والاجتماعات",
        "أملِ بدل الكتابة، واحتفظ بملاحظات صوتية، واحصل على نصوص الاجتماعات.",
      ],
      ["connectors", "موصلات الذكاء الاصطناعي", "دع Claude وChatGPT وGemini وغيرها تصل إلى ملاحظاتك."],
      [
        "integrations",
        "عمليات التكامل والواجهة البرمجية",
        "اربط n8n أو Make أو Zapier أو السكربتات بصفحات تختارها، بمفتاح.",
      ],
    ],
  ],
  [
    "السحابة والمشاركة",
    [
      ["cloud-sync", "السحابة الخاصة والتشفير", "زامن بين أجهزتك بكلمة مرور للملاحظات."],
      ["teams", "مساحات العمل المتصلة", "للتكاملات والمشاركة، وحدك أو مع من تدعوهم."],
    ],
  ],
  [
    "الإعدادات والبيانات",
    [
      ["settings", "الحساب والتفضيلات", "السمة، والخط، والحجم، وملفك الشخصي."],
      [
        "backup-import",
        "النسخ الاحتياطي والاستيراد من Notion",
        "احتفظ بنسخة من ملاحظاتك واجلب ملاحظات أخرى.",
      ],
      ["shortcuts", "اختصارات لوحة المفاتيح", "كل الاختصارات في قائمة واحدة."],
    ],
  ],
];
