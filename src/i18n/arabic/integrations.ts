/** Programs that reach chosen pages with a key. */
export const integrationTexts: Record<string, string> = {
  "Let n8n, Make, Zapier or your own scripts read and change chosen pages and databases in this workspace through HTTP requests. Each integration gets a key that reaches only the pages you connect to it, and their subpages.":
    "دع n8n أو Make أو Zapier أو برامجك الخاصة تقرأ صفحات وقواعد بيانات تختارها في مساحة العمل هذه وتعدّلها عبر طلبات HTTP. لكل تكامل مفتاح لا يصل إلا إلى الصفحات التي تختارها له وإلى صفحاتها الفرعية.",
  "This workspace is end-to-end encrypted, so the server can't read it for an integration.":
    "مساحة العمل هذه مشفّرة من طرف إلى طرف، لذا لا يستطيع الخادم قراءتها من أجل عمليات التكامل.",
  "For automations, create a Connected workspace. It works even with only you in it.":
    "لأتمتة أعمالك أنشئ مساحة عمل متصلة. تعمل حتى لو كنت فيها وحدك.",
  "Copy the key now; it is shown once. Anyone with it can reach the pages connected to this integration.":
    "انسخ المفتاح الآن، فلن يظهر مرة أخرى. يستطيع كل من لديه هذا المفتاح الوصول إلى الصفحات المرتبطة بهذا التكامل.",
  Key: "المفتاح",

  "No integrations yet.": "لا توجد عمليات تكامل بعد.",
  "Can read and edit": "يقرأ ويعدّل",
  "Read only": "للقراءة فقط",
  "Last used {0}": "آخر استخدام {0}",
  "Not used yet": "لم يُستخدم بعد",
  "Webhook: nothing sent yet": "‏Webhook: لم يُرسل شيء بعد",
  "Webhook:": "‏Webhook:",
  "Last event delivered": "وصل آخر حدث",
  "Last event was refused by the address": "رفض العنوان آخر حدث",
  "The address could not be reached": "تعذّر الوصول إلى العنوان",
  Edit: "تعديل",
  "Send test event": "إرسال حدث تجريبي",
  "New key": "مفتاح جديد",
  "New integration": "تكامل جديد",
  "Edit integration": "تعديل التكامل",
  "Make a new key?": "هل تريد إنشاء مفتاح جديد؟",
  "Make a new key": "إنشاء مفتاح جديد",
  "The old one stops working at once.": "يتوقف المفتاح القديم عن العمل فوراً.",
  "Delete this integration?": "هل تريد حذف هذا التكامل؟",
  "Its key stops working at once.": "يتوقف مفتاحه عن العمل فوراً.",

  "Can add and change pages and rows": "يمكنه إضافة الصفحات والصفوف وتعديلها",
  "Connected pages": "الصفحات المرتبطة",
  "No pages yet.": "لا توجد صفحات بعد.",
  "Password-locked pages are never shown to integrations.":
    "لا تظهر الصفحات المقفلة بكلمة مرور لعمليات التكامل أبداً.",
  "Webhook address (optional)": "عنوان Webhook (اختياري)",
  "Ruvel sends an event here when a connected page or row changes. In n8n, paste the webhook URL of a Ruvel Trigger node, or of a Webhook node set to POST.":
    "يرسل Ruvel حدثاً إلى هنا عندما تتغير صفحة مرتبطة أو صف مرتبط. في n8n الصق عنوان Webhook من عقدة Ruvel Trigger، أو من عقدة Webhook مضبوطة على POST.",
  "https://n8n.example.com/webhook/ruvel": "https://n8n.example.com/webhook/ruvel",
  "Signing secret": "سر التوقيع",
  "Copy secret": "نسخ السر",
  "Create and show key": "إنشاء وإظهار المفتاح",

  "Calling the API": "استدعاء واجهة API",
  "Send the key in the Authorization header of every request. In n8n, install the n8n-nodes-ruvelnote community node, or use an HTTP Request node with Header Auth.":
    "أرسل المفتاح في ترويسة Authorization مع كل طلب. في n8n ثبّت عقدة المجتمع n8n-nodes-ruvelnote، أو استخدم عقدة HTTP Request مع Header Auth.",
  "API address": "عنوان API",
  Webhooks: "أحداث Webhook",
  "Give an integration a webhook address and Ruvel sends it an event when a page or row it reaches is created, changed or deleted: page.created, page.updated, page.deleted, row.created, row.updated and row.deleted. Quick edits arrive as one event a few seconds later, and changes the integration makes itself are not sent back to it. Each event is signed with the integration's secret.":
    "أضف إلى التكامل عنوان Webhook ليرسل إليه Ruvel حدثاً كلما أُنشئ ما يصل إليه من صفحات وصفوف أو تغيّر أو حُذف: page.created وpage.updated وpage.deleted وrow.created وrow.updated وrow.deleted. تصل التعديلات المتتالية كحدث واحد بعد ثوانٍ قليلة، ولا تعود إلى التكامل التغييرات التي يجريها بنفسه. كل حدث موقّع بسرّه.",
};
