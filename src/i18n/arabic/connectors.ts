/** Apps that reach the notes, and the page that asks whether they may. */
export const connectorTexts: Record<string, string> = {
  // Settings
  "Let AI apps like Claude, ChatGPT and Gemini search, read and add to your notes.":
    "دع تطبيقات الذكاء الاصطناعي مثل Claude وChatGPT وGemini تبحث في ملاحظاتك وتقرؤها وتضيف إليها.",
  "On this computer": "على هذا الحاسوب",
  Cloud: "السحابة",
  "Desktop apps": "تطبيقات سطح المكتب",
  "Browser and phone": "المتصفح والهاتف",
  "AI app": "تطبيق الذكاء الاصطناعي",

  // Names
  Claude: "Claude",
  "Claude Code": "Claude Code",
  "Claude Desktop": "Claude Desktop",
  ChatGPT: "ChatGPT",
  Gemini: "Gemini",
  "Gemini CLI": "Gemini CLI",
  "gemini.google.com": "gemini.google.com",
  Grok: "Grok",
  "grok.com/connectors": "grok.com/connectors",
  "Kimi Code": "Kimi Code",

  // On this computer
  "Local connections need the Ruvel desktop app. In the browser, use the Cloud tab.":
    "يحتاج الاتصال المحلي إلى تطبيق Ruvel لسطح المكتب. في المتصفح افتح لسان «السحابة».",
  "For AI apps installed on this computer: Claude Desktop, Claude Code, Gemini CLI, Kimi Code, Cursor and others. Your notes go only to the app you connect, and Ruvel needs to be open.":
    "للتطبيقات المثبتة على هذا الحاسوب: Claude Desktop وClaude Code وGemini CLI وKimi Code وCursor وغيرها. لا تذهب ملاحظاتك إلا إلى التطبيق الذي تربطه، ويجب أن يكون Ruvel مفتوحاً.",
  "Turn it on": "فعّل الاتصال",
  "Allow AI apps on this computer": "السماح لتطبيقات الذكاء الاصطناعي على هذا الحاسوب",
  "Off until you turn it on.": "متوقف إلى أن تفعّله.",
  "Pick your AI app": "اختر تطبيقك",
  "Copy the setup into it": "انسخ الإعداد إليه",
  "In Claude Desktop open Settings → Developer → Edit Config, and paste this into claude_desktop_config.json.":
    "في Claude Desktop افتح Settings ثم Developer ثم Edit Config، والصق هذا في claude_desktop_config.json.",
  "Run this in a terminal.": "شغّل هذا في الطرفية.",
  "Add this server to the app's mcp.json (Kimi Code: ~/.kimi-code/mcp.json; Cursor: ~/.cursor/mcp.json).":
    "أضف هذا الخادم إلى ملف mcp.json في التطبيق (‏Kimi Code: ~/.kimi-code/mcp.json، ‏Cursor: ~/.cursor/mcp.json).",
  "Kimi Code, Cursor, others": "Kimi Code وCursor وغيرهما",
  "New token": "رمز جديد",
  "Make a new token?": "هل تريد إنشاء رمز جديد؟",
  "Apps set up with the old one stop working until you update them.":
    "تتوقف التطبيقات المُعدّة بالرمز القديم عن العمل إلى أن تحدّثه فيها.",
  "The token lets any program on this computer reach your notes. Keep it private.":
    "يتيح الرمز لأي برنامج على هذا الحاسوب الوصول إلى ملاحظاتك، فلا تُطلع عليه أحداً.",
  "Restart and try it": "أعد التشغيل وجرّب",
  "Quit and reopen Claude Desktop.": "أغلق Claude Desktop وافتحه من جديد.",
  "Start a new Claude Code session.": "ابدأ جلسة جديدة في Claude Code.",
  "Start Gemini CLI again.": "شغّل Gemini CLI من جديد.",
  "Restart the app.": "أعد تشغيل التطبيق.",
  "Then ask it something like “search my Ruvel notes for…”.":
    "ثم اطلب منه مثلاً: «ابحث في ملاحظاتي في Ruvel عن…».",

  // Through the server
  "Cloud connectors reach your synced notes from AI apps in the browser and on your phone.":
    "تصل الموصلات السحابية إلى ملاحظاتك المتزامنة من تطبيقات الذكاء الاصطناعي في المتصفح وعلى هاتفك.",
  "Sign in and turn on Cloud Sync to use them.": "لاستخدامها سجّل الدخول وفعّل المزامنة السحابية.",
  "For AI apps in the browser and on your phone. Encrypted workspaces and password-locked pages stay private.":
    "لتطبيقات الذكاء الاصطناعي في المتصفح وعلى هاتفك. تبقى مساحات العمل المشفّرة والصفحات المقفلة بكلمة مرور خاصة بك.",
  "Copy the Ruvel address": "انسخ عنوان Ruvel",
  "The Ruvel address": "عنوان Ruvel",
  "Add it to your AI app": "أضفه إلى تطبيقك",
  "In Claude open Settings → Connectors → Add custom connector, and paste the address.":
    "في Claude افتح Settings ثم Connectors ثم Add custom connector، والصق العنوان.",
  "In ChatGPT open Settings → Apps → Advanced and turn on Developer mode. Then Create app, paste the address and choose OAuth.":
    "في ChatGPT افتح Settings ثم Apps ثم Advanced وفعّل Developer mode. بعدها اختر Create app والصق العنوان واختر OAuth.",
  ": open Settings → Connected apps → Add a custom app, and paste the address.":
    ": افتح Settings ثم Connected apps ثم Add a custom app، والصق العنوان.",
  ": choose New Connector → Custom, and paste the address.": ": اختر New Connector ثم Custom، والصق العنوان.",
  Run: "شغّل",
  "followed by the address, then": "متبوعاً بالعنوان، ثم",
  ", add a server named ruvel with the address, then": "، وأضف خادماً باسم ruvel بهذا العنوان، ثم",
  "{0} opens a Ruvel sign-in window. Sign in and choose Allow. Connected apps show up below.":
    "يفتح {0} نافذة لتسجيل الدخول إلى Ruvel. سجّل الدخول واختر «السماح». تظهر التطبيقات المتصلة أدناه.",
  "Connected apps": "التطبيقات المتصلة",
  "· Can read encrypted notes": "· يمكنه قراءة الملاحظات المشفّرة",
  "Apps without sign-in": "تطبيقات بلا تسجيل دخول",
  "For the Grok and OpenAI APIs or your own scripts: make a personal link and use it as the server address.":
    "لواجهات Grok وOpenAI البرمجية أو لبرامجك الخاصة: أنشئ رابطاً شخصياً واستخدمه عنواناً للخادم.",
  "Make a link": "إنشاء رابط",
  "Make a new link": "إنشاء رابط جديد",
  "Personal link": "رابط شخصي",
  "Copy it now; it is shown once. Anyone with this link can reach your notes.":
    "انسخه الآن، فلن يظهر مرة أخرى. كل من لديه هذا الرابط يمكنه الوصول إلى ملاحظاتك.",
  "A link is active. Making a new one stops the old one.": "يوجد رابط فعّال. إنشاء رابط جديد يوقف القديم.",

  // The page that asks
  "Connect an app to Ruvel": "ربط تطبيق بـ Ruvel",
  "Connect {0} to Ruvel?": "هل تريد ربط {0} بـ Ruvel؟",
  "It will be able to search, read and change pages and databases in your Connected workspaces, as {0}. You can disconnect it any time in Settings → AI connectors.":
    "سيتمكن من البحث في صفحات مساحات عملك المتصلة وقواعد بياناتها وقراءتها وتغييرها باسم {0}. يمكنك قطع اتصاله متى شئت من «الإعدادات» ثم «موصلات الذكاء الاصطناعي».",
  "Also read and change my encrypted notes": "قراءة ملاحظاتي المشفّرة وتغييرها أيضاً",
  "Ruvel's server keeps a copy of your notes key for this app, so it can open them until you disconnect it. Left off, they stay readable only on your devices.":
    "يحتفظ خادم Ruvel بنسخة من مفتاح ملاحظاتك لهذا التطبيق ليتمكن من فتحها إلى أن تقطع اتصاله. إن لم تفعّل هذا فستبقى مقروءة على أجهزتك فقط.",
  "You will return to {0}.": "ستعود إلى {0}.",
  Allow: "السماح",
  "Open Ruvel instead": "فتح Ruvel بدلاً من ذلك",
};
