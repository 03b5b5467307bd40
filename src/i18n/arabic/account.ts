/** Signing in, the account, new workspaces and invitations. */
export const accountTexts: Record<string, string> = {
  // Signing in
  "Sign in to Ruvel": "تسجيل الدخول إلى Ruvel",
  "Sign in": "تسجيل الدخول",
  "Create your account": "إنشاء حسابك",
  "Create account": "إنشاء حساب",
  "Create an account": "إنشاء حساب",
  "Create a free account, or sign in, to open your workspace.":
    "أنشئ حساباً مجانياً أو سجّل الدخول لفتح مساحة عملك.",
  "Already have an account? Sign in": "لديك حساب بالفعل؟ سجّل الدخول",
  "New here? Create an account": "جديد هنا؟ أنشئ حساباً",
  "Forgot password?": "نسيت كلمة المرور؟",
  "Reset your password": "إعادة تعيين كلمة المرور",
  "Send reset link": "إرسال رابط إعادة التعيين",
  "Choose a new password": "اختر كلمة مرور جديدة",
  "Back to sign in": "العودة إلى تسجيل الدخول",
  "Your name": "اسمك",
  Email: "البريد الإلكتروني",
  Password: "كلمة المرور",
  "New password": "كلمة المرور الجديدة",
  Continue: "متابعة",
  "By continuing you agree to the": "بالمتابعة فإنك توافق على",
  "Privacy Policy": "سياسة الخصوصية",
  and: "و",
  "Download Ruvel for Windows": "تنزيل Ruvel لنظام Windows",
  "Continue with Google": "المتابعة باستخدام Google",
  "Waiting for Google…": "في انتظار Google…",
  "Enter your name.": "أدخل اسمك.",
  "Enter your password.": "أدخل كلمة المرور.",
  "Fill this in first.": "املأ هذا الحقل أولاً.",
  "Finish signing in in your browser.": "أكمل تسجيل الدخول في متصفحك.",
  "Your notes": "ملاحظاتك",
  "Notes stay on this device. Nothing is uploaded.": "تبقى الملاحظات على هذا الجهاز. لا يُرفع شيء.",
  "Notes stay on this device, and nothing is uploaded. This browser deletes them when you don't open Ruvel for seven days.":
    "تبقى الملاحظات على هذا الجهاز ولا يُرفع شيء. يحذفها هذا المتصفح إن لم تفتح Ruvel سبعة أيام.",
  "Cloud synced": "متزامنة مع السحابة",
  "Notes on every device, end-to-end encrypted with a password only you know.":
    "ملاحظاتك على كل جهاز، مشفرة من طرف إلى طرف بكلمة مرور لا يعرفها سواك.",
  "Connect to your server": "الاتصال بخادمك",
  "Connect to your Ruvel server to get started.": "اتصل بخادم Ruvel الخاص بك للبدء.",
  "Connected workspaces live on a Ruvel server so everyone in them sees the same pages. Your personal pages stay separate.":
    "توجد مساحات العمل المتصلة على خادم Ruvel ليرى كل من فيها الصفحات نفسها. وتبقى صفحاتك الشخصية منفصلة.",
  "Server address": "عنوان الخادم",
  "The address your team uses to open Ruvel in a browser.": "العنوان الذي يفتح به فريقك Ruvel في المتصفح.",
  "https://notes.example.com": "https://notes.example.com",
  "Confirm your email": "تأكيد بريدك الإلكتروني",
  "We sent a link to {0}. Open it to start using Ruvel, then come back here.":
    "أرسلنا رابطاً إلى {0}. افتحه لتبدأ استخدام Ruvel، ثم عُد إلى هنا.",
  "A new link is on its way.": "الرابط الجديد في طريقه إليك.",
  "I confirmed it": "أكّدته",
  "Send the link again": "إرسال الرابط مجدداً",
  "Log out": "تسجيل الخروج",

  // The account
  "Profile photo": "صورة الملف الشخصي",
  "Change photo": "تغيير الصورة",
  "Upload photo": "رفع صورة",
  "Name updated": "تم تحديث الاسم",
  "Shown to people you work with": "يظهر لمن تعمل معهم",
  "Check your email for a link to choose a password.": "تفقّد بريدك الإلكتروني، ففيه رابط لاختيار كلمة مرور.",
  "How you sign in": "طرق تسجيل دخولك",
  "Turn back on": "إعادة التفعيل",
  Disconnect: "قطع الاتصال",
  Set: "معيّنة",
  "None yet. Add one to sign in with your email too.": "لا توجد بعد. أضف واحدة لتسجل الدخول ببريدك أيضاً.",
  "Add a password": "إضافة كلمة مرور",
  "Check your new inbox to confirm it.": "راجع بريدك الجديد لتأكيده.",
  "Email changed.": "تم تغيير البريد الإلكتروني.",
  "Change email": "تغيير البريد الإلكتروني",
  "New email": "البريد الإلكتروني الجديد",
  "Current password": "كلمة المرور الحالية",
  "Password changed. Other devices will need to sign in again.":
    "تم تغيير كلمة المرور. ستحتاج الأجهزة الأخرى إلى تسجيل الدخول مجدداً.",
  "These integrations still work with a key that was made in your account. Delete those that you don't know: open their workspace, then Settings → Integrations.":
    "ما زالت عمليات التكامل هذه تعمل بمفتاح أُنشئ من حسابك. احذف ما لا تعرفه منها: افتح مساحة عملها، ثم الإعدادات ← عمليات التكامل.",
  "Repeat the new password": "كرّر كلمة المرور الجديدة",

  // New workspaces
  "Your notes on every device": "ملاحظاتك على كل جهاز",
  "Sign in on another computer or the web and your pages are there, kept in sync as you edit.":
    "سجّل الدخول على حاسوب آخر أو من الويب فتجد صفحاتك هناك، متزامنة وأنت تكتب.",
  "Still on this device": "على هذا الجهاز أيضاً",
  "Your notes keep working offline. Changes sync when you are back online.":
    "تظل ملاحظاتك تعمل بلا اتصال، وتتزامن التغييرات عند عودته.",
  "Encrypted with your password": "مشفرة بكلمة مرورك",
  "Next you choose a notes password. Notes are encrypted on this device with it, so nobody else can read them, not even Ruvel.":
    "ستختار بعد ذلك كلمة مرور للملاحظات. تُشفَّر بها الملاحظات على هذا الجهاز، فلا يقرؤها أحد سواك، ولا حتى Ruvel.",
  "{0} picture could not be uploaded yet. Ruvel will try again as you work.":
    "تعذّر رفع صورة واحدة حتى الآن. سيحاول Ruvel مجدداً أثناء عملك.",
  "{0} {1} could not be uploaded yet. Ruvel will try again as you work.":
    "صور تعذّر رفعها حتى الآن: {0}. سيحاول Ruvel مجدداً أثناء عملك.",
  "Acme Inc.": "شركة النور",
  "Student life": "الحياة الطلابية",
  "Start with": "المحتوى",
  "Copy my personal workspace": "نسخ مساحة عملي الشخصية",
  "{0} pages. The copy on this device stays as it is. The trash and what your notes password hides are not copied.":
    "الصفحات: {0}. تبقى النسخة التي على هذا الجهاز كما هي. لا تُنسخ سلة المحذوفات ولا ما تخفيه كلمة مرور الملاحظات.",
  "1 picture or file could not be found, so the copy lacks it.":
    "تعذّر العثور على صورة أو ملف واحد، فلا تجده في النسخة.",
  "{0} pictures and files could not be found, so the copy lacks them.":
    "صور وملفات تعذّر العثور عليها، فلا تجدها في النسخة: {0}.",
  "Cloud sync can be turned off only in the Ruvel desktop app, where your notes stay on the device.":
    "لا يمكن إيقاف المزامنة السحابية إلا من تطبيق Ruvel لسطح المكتب، حيث تبقى ملاحظاتك على الجهاز.",
  "Turn on cloud sync": "تفعيل المزامنة السحابية",
  "Create workspace": "إنشاء مساحة العمل",
  "Starter pages": "صفحات البداية",
  "A welcome page and a project tracker to build on": "صفحة ترحيب ومتابعة مشاريع تبني عليها",
  Empty: "فارغ",
  "Start with a blank workspace": "ابدأ بمساحة عمل خالية",
  "{0} is ready.": "{=0} جاهزة.",
  "{0} is ready. Invite more people any time from Members in the sidebar.":
    "{=0} جاهزة. ادعُ المزيد من الأشخاص في أي وقت من «الأعضاء» في الشريط الجانبي.",
  "Workspace for": "نوع مساحة العمل",
  "Just for you. Kept on this device, and encrypted if you sync it. Ruvel can't read it.":
    "لك وحدك. تُحفظ على هذا الجهاز، وتُشفَّر إن زامنتها. لا يستطيع Ruvel قراءتها.",
  "Works with integrations and shared pages. Use it alone or invite people.":
    "تعمل مع عمليات التكامل والصفحات المشتركة. استخدمها وحدك أو ادعُ آخرين.",
  "One more step: choose a notes password.": "بقيت خطوة واحدة: اختر كلمة مرور للملاحظات.",
  "It encrypts your notes on this device before they upload. Ruvel never sees it, so keep it safe; you will also get a backup code in case you forget it.":
    "تُشفَّر بها ملاحظاتك على هذا الجهاز قبل رفعها. لا يراها Ruvel أبداً، فاحفظها في مكان آمن؛ وستحصل أيضاً على رمز احتياطي إن نسيتها.",
  "Your private notes stay in this browser, and whoever uses it can read them. To remove them, delete the browser's data for this address.":
    "تبقى ملاحظاتك الخاصة في هذا المتصفح، ويستطيع كل من يستخدمه قراءتها. لإزالتها احذف بيانات هذا العنوان من المتصفح.",
  "Before that, wait until they are synced: what is not in your cloud copy yet would be lost.":
    "انتظر قبل ذلك حتى تكتمل مزامنتها، وإلا ضاع ما لم يصل بعد إلى نسختك السحابية.",
  "Before that, export them: private workspaces that are not synced exist nowhere else.":
    "صدّرها قبل ذلك، فمساحات العمل الخاصة غير المتزامنة لا توجد في أي مكان آخر.",
  "Choose notes password": "اختيار كلمة مرور الملاحظات",

  "Not confirmed yet. Check your inbox and spam folder.":
    "لم يُؤكَّد بعد. راجع بريدك ومجلد الرسائل غير المرغوب فيها.",

  "Invite people to {0}": "دعوة أشخاص إلى {=0}",
  "your workspace": "مساحة عملك",

  // Invitations
  Invitation: "دعوة",
  "You joined {0}": "انضممت إلى {=0}",
  "Join {0}": "الانضمام إلى {=0}",
  "Join workspace": "الانضمام إلى مساحة العمل",
  "This invitation is no longer valid": "لم تعد هذه الدعوة صالحة",
  "It may have expired, been used already, or been withdrawn. Ask the person who invited you to send a new one.":
    "ربما انتهت صلاحيتها أو استُخدمت أو سُحبت. اطلب ممن دعاك إرسال دعوة جديدة.",
  "{0} as {1} — {2}.": "{0} بصفة {1} — {2}.",
  "{0} invited you as admin — manages members and the workspace.":
    "دعاك {=0} بصفة مشرف — يدير الأعضاء ومساحة العمل.",
  "{0} invited you as member — can edit every page.": "دعاك {=0} بصفة عضو — يمكنه تعديل كل الصفحات.",
  "{0} invited you as viewer — can read every page.": "دعاك {=0} بصفة مشاهد — يمكنه قراءة كل الصفحات.",
  "You were invited as admin — manages members and the workspace.":
    "دُعيت بصفة مشرف — يدير الأعضاء ومساحة العمل.",
  "You were invited as member — can edit every page.": "دُعيت بصفة عضو — يمكنه تعديل كل الصفحات.",
  "You were invited as viewer — can read every page.": "دُعيت بصفة مشاهد — يمكنه قراءة كل الصفحات.",
  "This invitation was sent to {0}, and you are signed in as {1}. You can still join with this account.":
    "أُرسلت هذه الدعوة إلى {0}، وأنت مسجّل الدخول باسم {1}. يمكنك الانضمام بهذا الحساب مع ذلك.",
  "Joining as {0}": "الانضمام باسم {=0}",
  "I already have an account": "لدي حساب بالفعل",
  "Create an account to join": "إنشاء حساب للانضمام",
  "Sign in or create an account to join the workspace you were invited to.":
    "سجّل الدخول أو أنشئ حساباً للانضمام إلى مساحة العمل التي دُعيت إليها.",
  "Send this one-time link to {0}. It works for 7 days:":
    "أرسل هذا الرابط إلى {0}. يعمل مرة واحدة ولمدة 7 أيام:",
  "teammate@example.com": "teammate@example.com",
  "Skip for now": "التخطي الآن",

  // What went wrong or was done
  "Could not connect. Try again.": "تعذّر الاتصال. حاول مرة أخرى.",
  "If that email has an account, a reset link is on its way.":
    "إن كان لهذا البريد حساب، فسيصله رابط إعادة التعيين بعد قليل.",
  "This server cannot send email yet. Ask its administrator to reset your password.":
    "لا يستطيع هذا الخادم إرسال البريد بعد. اطلب من المسؤول عنه إعادة تعيين كلمة مرورك.",
  "Password changed. Sign in with the new one.": "تغيّرت كلمة المرور. سجّل الدخول بالجديدة.",
  "Ruvel for teams": "Ruvel للفِرق",
  "That picture could not be read. Try a JPEG or PNG.": "تعذّرت قراءة هذه الصورة. جرّب صورة JPEG أو PNG.",
  "Turned off for this account.": "متوقف لهذا الحساب.",
  "Not connected.": "غير مرتبط.",
  "Not connected. Choose Continue with Google next time you sign in, with the Google account for {0}.":
    "غير مرتبط. عند تسجيل الدخول في المرة القادمة اختر «المتابعة باستخدام Google» بحساب Google الخاص بالبريد {0}.",
  "Google sign-in is back on. Choose Continue with Google next time you sign in.":
    "عاد تسجيل الدخول بـ Google. اختر «المتابعة باستخدام Google» في المرة القادمة.",
  "Google disconnected. Sign in with your email and password.":
    "فُصل حساب Google. سجّل الدخول ببريدك الإلكتروني وكلمة مرورك.",
  "Google hasn't confirmed this email address yet. Confirm it with Google, or sign up with your email.":
    "لم تؤكّد Google هذا البريد الإلكتروني بعد. أكّده لدى Google أو أنشئ حساباً ببريدك.",
  "The Google window was closed before the sign-in finished.": "أُغلقت نافذة Google قبل اكتمال تسجيل الدخول.",
  "Google sign-in is turned off for this account. Sign in with your email and password, then turn it back on in Settings.":
    "تسجيل الدخول بـ Google متوقف لهذا الحساب. سجّل الدخول ببريدك وكلمة مرورك، ثم أعد تشغيله من الإعدادات.",
  "Google sign-in didn't work. Try again, or use your email and password.":
    "لم ينجح تسجيل الدخول بـ Google. حاول مرة أخرى أو استخدم بريدك وكلمة مرورك.",
  "Ruvel cloud": "سحابة Ruvel",
  "Cloud sync is set up": "أصبحت المزامنة مع السحابة جاهزة",
  "Sync your notes to the cloud": "مزامنة ملاحظاتك مع السحابة",
  "Uploading pictures ({0} of {1})…": "جارٍ رفع الصور ({0} من {1})…",
  "Uploading files ({0} of {1})…": "جارٍ رفع الملفات ({0} من {1})…",
  "Could not create the workspace": "تعذّر إنشاء مساحة العمل",
  "Could not create the workspace. Try again.": "تعذّر إنشاء مساحة العمل. حاول مرة أخرى.",
  "Could not join the workspace": "تعذّر الانضمام إلى مساحة العمل",
  "Could not load the invitation": "تعذّر تحميل الدعوة",
  "Could not send the invitation": "تعذّر إرسال الدعوة",
  "You were invited": "وصلتك دعوة",
  "{0} invited you": "دعاك {=0}",
  or: "أو",

  // After the server lost notes
  "Earlier notes": "ملاحظات سابقة",
  "At least 8 characters.": "8 أحرف على الأقل.",
};
