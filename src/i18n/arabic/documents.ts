/** The pages on terms, privacy and downloads. */
export const documentTexts: Record<string, string> = {
  "Terms · Ruvel": "الشروط · Ruvel",
  "This Ruvel server is run by {0}. By using it you agree to the few rules below.":
    "يدير خادم Ruvel هذا {0}. باستخدامك له فإنك توافق على القواعد القليلة أدناه.",
  "Your notes are yours": "ملاحظاتك ملكك",
  "What you write and upload stays yours. The server stores and sends it only to do what you ask of it: keeping your devices in step, and showing pages to the people you share them with.":
    "ما تكتبه وترفعه يبقى ملكك. لا يخزّنه الخادم ولا يرسله إلا لتنفيذ ما تطلبه: إبقاء أجهزتك متزامنة، وعرض الصفحات على من تشاركها معهم.",
  "Fair use": "الاستخدام العادل",
  "Do not use this server to break the law, to harm others, or to disturb its work for everybody else. Whoever runs it may pause or close accounts that do.":
    "لا تستخدم هذا الخادم لمخالفة القانون أو لإيذاء الآخرين أو لتعطيل عمله على الجميع. يحق لمن يديره إيقاف الحسابات التي تفعل ذلك أو إغلاقها.",
  "No promises": "بلا ضمانات",
  "Ruvel comes as it is, without a warranty. Keep a copy of what matters to you: “Export a backup” in the settings saves all pages of a workspace with their pictures, but no attached files.":
    "يُقدَّم Ruvel كما هو، دون أي ضمان. احتفظ بنسخة مما يهمك: زر «تصدير نسخة احتياطية» في الإعدادات يحفظ كل صفحات مساحة العمل مع صورها، دون الملفات المرفقة.",
  Leaving: "المغادرة",
  "You can take your notes with you and stop using this server whenever you like. To have your account deleted, ask whoever runs it.":
    "يمكنك أخذ ملاحظاتك معك والتوقف عن استخدام هذا الخادم متى شئت. ولحذف حسابك، اطلب ذلك ممن يديره.",
  Privacy: "الخصوصية",
  "Privacy · Ruvel": "الخصوصية · Ruvel",
  "This Ruvel server is run by {0}, who answers questions about your data. This is what it keeps, and why.":
    "يدير خادم Ruvel هذا {0}، وإليه توجَّه الأسئلة عن بياناتك. هذا ما يحتفظ به الخادم وسبب ذلك.",
  "What the server keeps": "ما يحتفظ به الخادم",
  "Your name, your email address, your picture if you set one, and a fingerprint of your password that cannot be turned back into it.":
    "اسمك وبريدك الإلكتروني وصورتك إن وضعت واحدة، وبصمة لكلمة مرورك لا يمكن استرجاع الكلمة منها.",
  "The pages and files of the workspaces that you keep on the server, so that they reach your other devices and the people you work with.":
    "صفحات مساحات العمل التي تحفظها على الخادم وملفاتها، لتصل إلى أجهزتك الأخرى وإلى من تعمل معهم.",
  "A log of requests with time, address pattern and account, without anything you wrote.":
    "سجل بالطلبات يضم الوقت ونمط العنوان والحساب، دون أي شيء مما كتبته.",
  "What it cannot read": "ما لا يستطيع قراءته",
  "Private notes in the cloud are encrypted on your device with your notes password. That password never leaves your device, so neither Ruvel nor whoever runs this server can read them, or bring them back if you lose both the password and the backup code.":
    "تُشفَّر الملاحظات الخاصة في السحابة على جهازك بكلمة مرور ملاحظاتك. لا تغادر هذه الكلمة جهازك أبداً، فلا يستطيع Ruvel ولا من يدير هذا الخادم قراءتها، ولا استعادتها إن فقدت كلمة المرور والرمز الاحتياطي معاً.",
  "Who else gets data": "من غيرنا يحصل على بيانات",
  "If you let a connected app read your encrypted notes, this server opens them for that app's requests until you disconnect it.":
    "إذا سمحت لتطبيق متصل بقراءة ملاحظاتك المشفّرة، يفتحها هذا الخادم لطلبات ذلك التطبيق إلى أن تقطع اتصاله.",
  "Nobody, unless you ask for it: signing in with Google, AI and voice features, apps that you connect, or a page that you publish or share hand over what they need to the service or the people you chose.":
    "لا أحد، إلا إذا طلبت ذلك: تسجيل الدخول بـ Google، وميزات الذكاء الاصطناعي والصوت، والتطبيقات التي تصلها، والصفحات التي تنشرها أو تشاركها تسلّم ما يلزمها للخدمة أو للأشخاص الذين اخترتهم.",
  "There are no advertisements, no trackers and no cookies.":
    "لا توجد إعلانات ولا أدوات تتبّع ولا ملفات تعريف ارتباط.",
  "Your choices": "خياراتك",
  "You can change your data at any time. To have everything deleted, ask whoever runs this server.":
    "يمكنك تغيير بياناتك في أي وقت. ولحذف كل شيء، اطلب ذلك ممن يدير هذا الخادم.",
  "Download · Ruvel": "تنزيل · Ruvel",
  "Ruvel works in every current browser. Nothing needs to be installed.":
    "يعمل Ruvel في كل متصفح حديث، ولا حاجة إلى تثبيت شيء.",
  "Open Ruvel in this browser": "افتح Ruvel في هذا المتصفح",
  "As an app": "كتطبيق",
  "Your browser can put Ruvel on your desktop or home screen: look for “Install” or “Add to Home Screen” in its menu.":
    "يستطيع متصفحك وضع Ruvel على سطح المكتب أو الشاشة الرئيسية: ابحث في قائمته عن «تثبيت» أو «إضافة إلى الشاشة الرئيسية».",
  "Programs from this server": "تطبيقات من هذا الخادم",
  "Ruvel for Windows": "Ruvel لنظام Windows",
  "Ruvel for Android": "Ruvel لنظام Android",
};
