/** Reminders and notifications, the notes password, support, and what is asked before notes leave their encryption. */
export const messageTexts: Record<string, string> = {
  Reminder: "تذكير",
  "{0} mentioned you": "أشار إليك {0}",
  "{0} assigned you to {1}": "أسند إليك {0}: {1}",
  "{0} assigned you": "أسند إليك {0} مهمة",
  "a page": "صفحة",
  "a page in {0}": "صفحة في {0}",
  "in {0}": "في {0}",
  "to {0}": "في {0}",
  "Just now": "الآن",
  Reminders: "التذكيرات",
  "When a reminder you set on a date comes due": "عندما يحين موعد تذكير وضعته على تاريخ",
  Mentions: "الإشارات",
  "When someone @mentions you on a page": "عندما يشير إليك أحد بـ @ في صفحة",
  Assignments: "المهام المسندة",
  "When someone assigns you to a task or row": "عندما يسند إليك أحد مهمة أو صفاً",
  "Ruvel notifications are on": "إشعارات Ruvel مفعّلة",
  "This is how reminders and mentions will look.": "هكذا ستظهر التذكيرات والإشارات.",

  "Ruvel shows reminders, mentions and assignments as phone notifications, also while it is closed. They always land in your inbox; these choices only change the notifications, on this phone.":
    "يعرض Ruvel التذكيرات والإشارات إليك وما يُسند إليك كإشعارات على الهاتف، حتى وهو مغلق. تصل كلها دائماً إلى صندوق الوارد، ولا تغيّر هذه الخيارات إلا الإشعارات على هذا الهاتف.",
  "Ruvel shows reminders, mentions and assignments as Windows notifications, also while it runs in the tray. They always land in your inbox; these choices only change the pop-ups, on this device.":
    "يعرض Ruvel التذكيرات والإشارات إليك وما يُسند إليك كإشعارات Windows، حتى وهو يعمل في شريط النظام. تصل كلها دائماً إلى صندوق الوارد، ولا تغيّر هذه الخيارات إلا الإشعارات المنبثقة على هذا الجهاز.",
  "Ruvel shows reminders, mentions and assignments as notifications of your browser while it is open there. They always land in your inbox; these choices only change the pop-ups, on this device.":
    "يعرض Ruvel التذكيرات والإشارات إليك وما يُسند إليك كإشعارات في متصفحك ما دام مفتوحاً فيه. تصل كلها دائماً إلى صندوق الوارد، ولا تغيّر هذه الخيارات إلا الإشعارات المنبثقة على هذا الجهاز.",
  "Ruvel shows reminders, mentions and assignments as notifications of your computer while it is open. They always land in your inbox; these choices only change the pop-ups, on this device.":
    "يعرض Ruvel التذكيرات والإشارات إليك وما يُسند إليك كإشعارات في حاسوبك ما دام مفتوحاً. تصل كلها دائماً إلى صندوق الوارد، ولا تغيّر هذه الخيارات إلا الإشعارات المنبثقة على هذا الجهاز.",
  "Show notifications": "إظهار الإشعارات",
  "Turn off to keep everything quietly in the inbox.": "أوقفها ليبقى كل شيء في صندوق الوارد بهدوء.",
  "Notify me about": "أرسل إليّ إشعاراً عن",
  Sound: "الصوت",
  "Notification sound": "صوت الإشعار",
  "Windows default": "صوت Windows الافتراضي",
  "System default": "صوت النظام الافتراضي",
  "No sound": "بلا صوت",
  "Custom sound…": "صوت مخصّص…",
  "Choose a sound file": "اختيار ملف صوتي",
  "Change sound file": "تغيير الملف الصوتي",
  "Play {0}": "تشغيل {0}",
  "Until you pick a file, notifications are silent.": "تبقى الإشعارات صامتة إلى أن تختار ملفاً.",
  "Send a test notification": "إرسال إشعار تجريبي",
  "See and hear how it will look.": "شاهد واسمع كيف سيبدو.",
  "Could not save. Try a smaller sound file.": "تعذّر الحفظ. جرّب ملفاً صوتياً أصغر.",
  "Pick a sound file under 1 MB.": "اختر ملفاً صوتياً أصغر من 1 ميغابايت",
  "Could not read that file.": "تعذّرت قراءة هذا الملف.",

  "Insert blocks": "إدراج كتل",
  "Add page to…": "إضافة صفحة إلى…",
  "Edit this page": "تعديل هذه الصفحة",
  "Edit pages in…": "تعديل صفحات في…",
  "Send notification to…": "إرسال إشعار إلى…",
  "Show confirmation": "طلب تأكيد",
  "Open page, form, or URL": "فتح صفحة أو نموذج أو عنوان ويب",
  "Define variables": "تعريف متغيرات",

  "Encrypted cloud": "السحابة المشفّرة",
  "Password-locked notes": "ملاحظات مقفلة بكلمة مرور",
  "Unlock your notes": "افتح قفل ملاحظاتك",
  "Set a notes password": "عيّن كلمة مرور للملاحظات",
  "Choose a new notes password": "اختر كلمة مرور جديدة للملاحظات",
  "Reset your notes password": "إعادة تعيين كلمة مرور الملاحظات",
  "Save your backup code": "احفظ رمزك الاحتياطي",
  "Set password": "تعيين كلمة المرور",
  "Change password": "تغيير كلمة المرور",
  "I saved it": "حفظته",
  "Forgot notes password?": "نسيت كلمة مرور الملاحظات؟",
  "Your cloud copy is encrypted. Enter your notes password once on this device to sync your notes with it; until then they stay on this device only.":
    "نسختك السحابية مشفّرة. أدخل كلمة مرور الملاحظات مرة واحدة على هذا الجهاز لتتزامن ملاحظاتك معها، وإلى ذلك الحين تبقى على هذا الجهاز فقط.",
  "Until now your notes password was checked on Ruvel's server. To encrypt your notes, choose a new one: from here on it never leaves this device.":
    "كان خادم Ruvel يتحقق من كلمة مرور ملاحظاتك حتى الآن. لتشفير ملاحظاتك اختر كلمة مرور جديدة، فمن الآن لن تغادر هذا الجهاز.",
  "This password encrypts your cloud notes on your device, so nobody else can read them, not even Ruvel. Keep it different from your account password. Ruvel cannot see or reset it.":
    "تشفّر كلمة المرور هذه ملاحظاتك السحابية على جهازك، فلا يستطيع أحد سواك قراءتها، ولا حتى Ruvel. اجعلها مختلفة عن كلمة مرور حسابك. لا يستطيع Ruvel رؤيتها ولا إعادة تعيينها.",
  "One password opens every page you lock, and encrypts your cloud notes. Keep it different from your account password. Ruvel cannot see or reset it.":
    "كلمة مرور واحدة تفتح كل صفحة تقفلها، وتشفّر ملاحظاتك السحابية. اجعلها مختلفة عن كلمة مرور حسابك. لا يستطيع Ruvel رؤيتها ولا إعادة تعيينها.",
  "If you forget your notes password, this code is the only way back into your encrypted notes. Keep it somewhere safe; you will not see it again.":
    "إذا نسيت كلمة مرور الملاحظات، فهذا الرمز هو السبيل الوحيد للعودة إلى ملاحظاتك المشفّرة. احتفظ به في مكان آمن، فلن تراه مرة أخرى.",
  "Backup code": "الرمز الاحتياطي",
  "Backup code or emailed code": "الرمز الاحتياطي أو الرمز المرسل بالبريد",
  "Copy code": "نسخ الرمز",
  "Your notes are encrypted, so an email cannot reset this password. Without the backup code they cannot be opened.":
    "ملاحظاتك مشفّرة، لذلك لا يمكن إعادة تعيين كلمة المرور هذه عبر البريد الإلكتروني. ولا يمكن فتحها من دون الرمز الاحتياطي.",
  "No backup code?": "ليس لديك رمز احتياطي؟",
  "Email me a code": "أرسل إليّ رمزاً بالبريد",
  "New notes password": "كلمة المرور الجديدة للملاحظات",
  "Repeat the password": "كرّر كلمة المرور",
  "The two passwords do not match": "كلمتا المرور غير متطابقتين",
  "Choose a password you have not used before: Ruvel's server saw the old one":
    "اختر كلمة مرور لم تستخدمها من قبل، فقد اطّلع خادم Ruvel على القديمة",
  "A notes password was set on another device. Unlock your notes with it.":
    "عُيّنت كلمة مرور للملاحظات على جهاز آخر. افتح قفل ملاحظاتك بها.",
  "The server holds back the lock of your encrypted notes, so your password was not sent. Ask its administrator.":
    "لم يقدّم الخادم قفل ملاحظاتك المشفّرة، لذلك لم تُرسل كلمة مرورك إليه. راجع المسؤول عنه.",
  "Show the server your notes password?": "هل تريد إظهار كلمة مرور ملاحظاتك للخادم؟",
  "This server asks to see your notes password itself. If your notes were ever encrypted, cancel.":
    "يطلب هذا الخادم الاطلاع على كلمة مرور ملاحظاتك نفسها. إن سبق أن شُفّرت ملاحظاتك فألغِ.",
  "Show it": "إظهارها",
  "The server sees the password of your account at each sign-in. Choose another one here.":
    "يطّلع الخادم على كلمة مرور حسابك عند كل تسجيل دخول. اختر هنا كلمة أخرى.",
  "This is your notes password, which the server must never see. Choose another one here.":
    "هذه كلمة مرور ملاحظاتك، ويجب ألا يراها الخادم أبداً. اختر هنا كلمة أخرى.",
  "In this workspace the lock hides a page on the screen alone: other members open it with their own notes password, and the server can read it.":
    "في مساحة العمل هذه يخفي القفل الصفحة عن الشاشة فقط: يفتحها الأعضاء الآخرون بكلمات مرور ملاحظاتهم، ويستطيع الخادم قراءتها.",
  "Somebody who knows your old password or backup code, and has an old copy of the server, can still read your notes.":
    "من يعرف كلمة مرورك القديمة أو رمزك الاحتياطي القديم ولديه نسخة قديمة من الخادم يستطيع قراءة ملاحظاتك حتى الآن.",
  "Your notes password was not sent.": "لم تُرسل كلمة مرور ملاحظاتك.",
  "Your Ruvel server needs updating before it can encrypt notes.":
    "يحتاج خادم Ruvel لديك إلى تحديث قبل أن يستطيع تشفير الملاحظات.",
  "Your Ruvel server needs updating before it can lock notes.":
    "يحتاج خادم Ruvel لديك إلى تحديث قبل أن يستطيع قفل الملاحظات.",
  "A code is on its way to your email. It works for one hour.":
    "الرمز في طريقه إلى بريدك الإلكتروني. يبقى صالحاً ساعة واحدة.",
  "This server cannot send email yet. Use your backup code instead.":
    "لا يستطيع هذا الخادم إرسال البريد الإلكتروني بعد. استخدم رمزك الاحتياطي بدلاً من ذلك.",

  Support: "الدعم",
  Feedback: "رأيك",
  "Bug report": "بلاغ عن خلل",
  "How can we help?": "كيف يمكننا مساعدتك؟",
  "What went wrong?": "ما الخلل الذي حدث؟",
  "Tell us what you think": "أخبرنا برأيك",
  "Hi! I'm the Ruvel assistant. Ask me anything about Ruvel, and a person from our team can take over at any time.":
    "مرحباً! أنا مساعد Ruvel. اسألني أي شيء عن Ruvel، ويمكن لأحد أفراد فريقنا أن يتابع معك في أي وقت.",
  "Want a person to look at this? We will send them this conversation and answer by email.":
    "هل تريد أن ينظر أحد أفراد الفريق في الأمر؟ سنرسل إليه هذه المحادثة ونجيبك بالبريد الإلكتروني.",
  "Talk to a person": "التحدث إلى شخص",
  "Ask a question": "اطرح سؤالاً",
  "Chats are kept so the Ruvel team can improve the app.":
    "تُحفظ المحادثات ليتمكن فريق Ruvel من تحسين التطبيق.",
  "Could not reach the support assistant": "تعذّر الوصول إلى مساعد الدعم",
  "Could not send your message": "تعذّر إرسال رسالتك",
  "Sent to the Ruvel team. Your ticket number is #{0}. We will answer by email at {1}.":
    "أُرسلت إلى فريق Ruvel. رقم تذكرتك #{0}. سنجيبك بالبريد الإلكتروني على {1}.",
  "Sent. Your ticket number is #{0}. We will answer by email at {1}.":
    "أُرسلت. رقم تذكرتك #{0}. سنجيبك بالبريد الإلكتروني على {1}.",
  "We answer by email at {0}": "نجيب بالبريد الإلكتروني على {0}",
  Subject: "الموضوع",
  Message: "الرسالة",
  "What happened, and what did you expect?": "ماذا حدث، وماذا كنت تتوقع؟",
  "The table lost a row when I sorted it. I expected the row to stay.":
    "فقد الجدول صفاً عندما رتّبته. كنت أتوقع أن يبقى الصف.",
  "What works, what doesn't, what you wish Ruvel did": "ما يعمل، وما لا يعمل، وما تتمنى أن يفعله Ruvel",
  "What happened, and what you expected instead": "ماذا حدث، وماذا كنت تتوقع بدلاً منه",
  "Your app version and workspace are sent with it, never your notes.":
    "يُرسل معها إصدار تطبيقك ومساحة عملك، ولا تُرسل ملاحظاتك أبداً.",
  "What were you doing just before? (optional)": "ماذا كنت تفعل قبل ذلك مباشرة؟ (اختياري)",
  "1. Opened a database  2. Sorted by date  3. A row disappeared":
    "1. فتحت قاعدة بيانات  2. رتّبتها حسب التاريخ  3. اختفى صف",
  Screenshot: "لقطة الشاشة",
  "Screenshot to send": "لقطة الشاشة التي سترسلها",
  "Add a screenshot": "إضافة لقطة شاشة",
  "Include this screenshot. It shows whatever was on screen, notes included.":
    "أرفق لقطة الشاشة هذه. تُظهر كل ما كان على الشاشة، ومنه ملاحظاتك.",
  "Also sent: device details and recent errors": "يُرسل أيضاً: تفاصيل الجهاز والأخطاء الأخيرة",
  "Send this report to the Ruvel team, to fix this problem and improve the app.":
    "أرسل هذا البلاغ إلى فريق Ruvel لإصلاح المشكلة وتحسين التطبيق.",
  "That picture could not be opened": "تعذّر فتح هذه الصورة",
  "No subject": "بلا موضوع",
  "All tickets": "كل التذاكر",
  "Ticket #{0}": "التذكرة #{0}",
  "Opened {0}": "فُتحت في {0}",
  "Waiting for Ruvel": "بانتظار Ruvel",
  Answered: "تمت الإجابة",
  Solved: "حُلّت",
  "Support assistant": "مساعد الدعم",
  "{0}, Ruvel support": "{0}، دعم Ruvel",
  "Add to this ticket": "أضف إلى هذه التذكرة",
  "Still need help? Write here to reopen this ticket": "ما زلت تحتاج إلى مساعدة؟ اكتب هنا لإعادة فتح التذكرة",
  "Could not load your tickets": "تعذّر تحميل تذاكرك",
  "Could not open that ticket": "تعذّر فتح هذه التذكرة",
  "No tickets yet. When you write to us from Get support, Send feedback or Report a bug, it is listed here with its number.":
    "لا توجد تذاكر بعد. عندما تكتب إلينا من «الحصول على الدعم» أو «إرسال رأيك» أو «الإبلاغ عن خلل» تظهر رسالتك هنا مع رقمها.",

  "Other (OpenAI-compatible)": "مزوّد آخر (متوافق مع OpenAI)",
  "Your notes are end-to-end encrypted. Ruvel AI sends your request and the pages it reads through Ruvel's server to the AI model, so those leave the encryption. To keep everything encrypted, use your own API key in the agent's settings. Use Ruvel AI?":
    "ملاحظاتك مشفّرة من طرف إلى طرف. يرسل ذكاء Ruvel طلبك والصفحات التي يقرؤها عبر خادم Ruvel إلى نموذج الذكاء الاصطناعي، فتخرج بذلك من التشفير. لإبقاء كل شيء مشفّراً استخدم مفتاح API الخاص بك في إعدادات الوكيل. هل تريد استخدام ذكاء Ruvel؟",
  "Your notes are end-to-end encrypted. Ruvel Voice sends your recording and its words through Ruvel's server to the speech service, so those leave the encryption. To keep everything encrypted, choose Use my own API keys instead in Settings. Use Ruvel Voice?":
    "ملاحظاتك مشفّرة من طرف إلى طرف. يرسل Ruvel Voice تسجيلك وكلماته عبر خادم Ruvel إلى خدمة تحويل الكلام إلى نص، فتخرج بذلك من التشفير. لإبقاء كل شيء مشفّراً اختر في الإعدادات استخدام مفاتيح API الخاصة بك بدلاً من ذلك. هل تريد استخدام Ruvel Voice؟",

  // When what the server has is not what a device knows
  "Take pages that are not encrypted?": "هل تريد أخذ صفحات غير مشفّرة؟",
  "Take them": "أخذها",
  "Leave them": "تركها",
  "Your notes are private, but the server sent these pages without encryption. Take them only if they were in your cloud copy before you chose a notes password: anybody who runs the server could have written them.":
    "ملاحظاتك خاصة، لكن الخادم أرسل هذه الصفحات من دون تشفير. لا تأخذها إلا إن كانت في نسختك السحابية قبل أن تختار كلمة مرور للملاحظات، فقد يكون من يدير الخادم هو من كتبها.",
  "The server lost some of your pages": "فقد الخادم بعض صفحاتك",
  "It calls them deleted, but none of your devices said so. They are in the trash, from where you can restore them.":
    "يقول إنها محذوفة، لكن أياً من أجهزتك لم يقل ذلك. هي الآن في سلة المحذوفات، ويمكنك استعادتها منها.",
  "Keep this workspace on this device?": "هل تريد الاحتفاظ بمساحة العمل هذه على هذا الجهاز؟",
  "Let it go": "التخلي عنها",
  "Keep it": "الاحتفاظ بها",
  "The server was restored from a backup that doesn't have this encrypted workspace. This device can keep it as a private one, which is stored here without encryption.":
    "استُعيد الخادم من نسخة احتياطية ليست فيها مساحة العمل المشفّرة هذه. يستطيع هذا الجهاز الاحتفاظ بها كمساحة خاصة تُحفظ هنا بلا تشفير.",
  "Your last changes were not sent: only you see them.": "لم تُرسل تغييراتك الأخيرة، ولا يراها غيرك.",
  "Your last words were not sent": "لم تُرسل كلماتك الأخيرة",
  "The server was restored from a backup": "استُعيد الخادم من نسخة احتياطية",
  "This device joined its notes with the backup and sends what it lacks. Earlier states of a page are in its version history.":
    "دمج هذا الجهاز ملاحظاته مع النسخة الاحتياطية، وهو يرسل ما ينقصها. تجد الحالات السابقة لكل صفحة في سجل إصداراتها.",
  "And {0} more.": "و{0} أخرى.",
  "The backup is older than your place in these workspaces. This device kept what it held of them, as private workspaces.":
    "النسخة الاحتياطية أقدم من انضمامك إلى مساحات العمل هذه. احتفظ هذا الجهاز بما كان لديه منها كمساحات خاصة.",
  "Sign in again. If the server doesn't know your account any more, create it again with the same email address: this device kept your notes.":
    "سجّل الدخول من جديد. وإن لم يعد الخادم يعرف حسابك فأنشئه مرة أخرى بالبريد الإلكتروني نفسه، فقد احتفظ هذا الجهاز بملاحظاتك.",
  "The backup doesn't have the cloud copy of your private notes. They are still on this device: turn on cloud sync again in the settings.":
    "ليست في النسخة الاحتياطية نسختك السحابية من ملاحظاتك الخاصة. ما زالت على هذا الجهاز: فعّل المزامنة السحابية من جديد في الإعدادات.",
  "Your earlier notes are here": "ملاحظاتك السابقة هنا",
  "This device kept the notes of your earlier account with this email address. They are now private workspaces.":
    "احتفظ هذا الجهاز بملاحظات حسابك السابق بهذا البريد الإلكتروني. وهي الآن مساحات عمل خاصة.",
};
