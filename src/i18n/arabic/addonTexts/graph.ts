/*
 * Maps the English texts of the graph to Arabic ones, with the English text itself as the key, so
 * a key has to match its source wording exactly, down to "…" and "·". Placeholders such as {0}
 * stand in both key and translation. Most entries are written out, but the three "Edited … ago"
 * texts are generated when the module loads: `ago` puts the shared opening before each form of a
 * time unit, and `countedTexts` makes one general entry from them plus one for each count that may
 * need a form of its own. Those are spread into the same flat record.
 */
import { countedTexts, type Forms } from "./countedTexts.ts";

/**
 * Keeps the five forms in their order, since `formFor` picks them by position, and leaves "#" in
 * place for `countedTexts` to fill in later. With hours, a count of 2 takes the second form, which
 * holds no "#" and so shows no digit; 3 and 103 take the third with their number put in; 100 takes
 * the last. 11 has no entry of its own and falls under the general "{0}" key, which uses the
 * fourth. Only the first "#" of a form is replaced, so a form can hold just one. `map` returns a
 * plain array type, hence the cast back to five forms.
 */
const ago = (unit: Forms): Forms => unit.map((form) => `عُدّلت قبل ${form}`) as unknown as Forms;

/** What the add-on "graph" says by itself: fetched with it. */
export const graphTexts: Record<string, string> = {
  // Above and below the graph
  "Loading your workspace…": "جارٍ تحميل مساحة العمل…",
  "Find a page or record": "ابحث عن صفحة أو صف",
  "Find a page in the graph": "البحث عن صفحة في الخريطة",
  "{0} found": "النتائج: {0}",
  "What is shown": "المعروض",
  Everything: "كل شيء",
  "This page": "هذه الصفحة",
  "this page": "هذه الصفحة",
  "Around {0}": "حول {0}",
  "Open a page first": "افتح صفحة أولاً",
  "How many steps out from the page": "عدد الخطوات من الصفحة",
  "How many steps out from this page": "عدد الخطوات من هذه الصفحة",
  "Fewer steps": "خطوات أقل",
  "More steps": "خطوات أكثر",
  "1 step": "خطوة واحدة",
  "2 steps": "خطوتان",
  "{0} steps": "{0} خطوات",
  "Find the open page": "إظهار الصفحة المفتوحة",
  "Zoom out (−)": "تصغير (−)",
  "Zoom in (+)": "تكبير (+)",
  "Fit everything": "عرض الخريطة كلها",
  "Replay: watch the workspace grow in the order it was made": "إعادة: شاهد مساحة العمل تنمو بترتيب إنشائها",
  "Light up everything under {0}": "إبراز كل ما تحت {0}",
  "1 connection": "رابط واحد",
  "{0} connections": "الروابط: {0}",
  "This page has no connections yet. Mention another page with @ to link them.":
    "لا روابط لهذه الصفحة بعد. اذكر صفحة أخرى بعلامة @ لتربط بينهما.",
  "Nothing to show with these filters.": "لا شيء يُعرض بهذه الاختيارات.",

  // The card beside a node
  "{0}Record": "{0}صف",
  Website: "موقع",
  "Daily note": "ملاحظة يومية",
  "{0} in": "إليها: {0}",
  "{0} out": "منها: {0}",
  ...countedTexts("Edited # min ago", ago(["دقيقة", "دقيقتين", "# دقائق", "# دقيقة", "# دقيقة"])),
  ...countedTexts("Edited # h ago", ago(["ساعة", "ساعتين", "# ساعات", "# ساعة", "# ساعة"])),
  ...countedTexts("Edited # d ago", ago(["يوم", "يومين", "# أيام", "# يوماً", "# يوم"])),
  "Click to open · Ctrl+click for a new tab": "انقر لفتحها · ومع Ctrl في لسان جديد",
  "Click to center": "انقر لتوسيطها",

  // The settings
  "Graph settings": "إعدادات الخريطة",
  "Back to the defaults": "استعادة الإعدادات الأصلية",
  Subpages: "الصفحات الفرعية",
  "A page and the pages inside it": "الصفحة والصفحات التي بداخلها",
  "Links and mentions": "الروابط والإشارات",
  "Page blocks and @page mentions": "كتل الصفحات والإشارات إليها بعلامة @",
  "Databases and the relations between them": "قواعد البيانات والعلاقات بينها",
  "Every record in a database, linked to what it mentions and relates to":
    "كل صف في قاعدة بيانات، مربوطاً بما يشير إليه وما يتعلق به",
  "People mentioned with @": "الأشخاص المشار إليهم بعلامة @",
  Dates: "التواريخ",
  "@dates, joined to their daily notes": "التواريخ المكتوبة بعلامة @، مربوطة بملاحظاتها اليومية",
  Websites: "المواقع",
  "Sites your pages link to": "المواقع التي ترتبط بها صفحاتك",
  "Unconnected pages": "الصفحات غير المرتبطة",
  Display: "المظهر",
  "Node size": "حجم النقاط",
  "Link thickness": "سُمك الخطوط",
  "Label fade": "ظهور الأسماء",
  Arrows: "الأسهم",
  Motion: "الحركة",
  "Particles, easing and the opening bloom": "النقاط المتحركة والانتقال السلس والتفتّح عند الفتح",
  Forces: "القوى",
  "Center pull": "الجذب إلى المركز",
  Repel: "التباعد",
  "Link pull": "شدّ الروابط",
  "Link distance": "طول الروابط",
  "Group together": "تجميع الفروع",

  // Blocks on pages
  "Connections show on a page.": "تظهر الروابط داخل الصفحات.",
  "Open in the graph view": "الفتح في الخريطة",
  "No connections yet. Link a page with @ or add a subpage, and it appears here.":
    "لا روابط بعد. اربط صفحة بعلامة @ أو أضف صفحة فرعية لتظهر هنا.",
  "Hold Ctrl and scroll to zoom": "اضغط Ctrl ومرّر للتكبير والتصغير",
};
