/** The sentences with which the server refuses a request (src/api/contract/errors.ts). */
export const serverErrorTexts: Record<string, string> = {
  "That request could not be read. Update Ruvel and try again.":
    "تعذّرت قراءة هذا الطلب. حدّث Ruvel وحاول مرة أخرى.",
  "Sign in again to continue.": "سجّل الدخول مجدداً للمتابعة.",
  "Your role in this workspace doesn't allow that.": "دورك في مساحة العمل هذه لا يسمح بذلك.",
  "This workspace is paused. Your changes stay on this device.":
    "مساحة العمل هذه متوقفة مؤقتاً. تبقى تغييراتك على هذا الجهاز.",
  "Confirm your email address first.": "أكّد عنوان بريدك الإلكتروني أولاً.",
  "This workspace is no longer here, or you are not in it.":
    "لم تعد مساحة العمل هذه موجودة، أو لست عضواً فيها.",
  "This is larger than the server accepts.": "هذا أكبر مما يقبله الخادم.",
  "Too many tries. Wait a little and try again.": "محاولات كثيرة جداً. انتظر قليلاً ثم حاول مرة أخرى.",
  "Too many tries. Try again in {0} minutes.": "محاولات كثيرة جداً. حاول مرة أخرى بعد {0} د.",
  "Too many tries. Try again in {0} hours.": "محاولات كثيرة جداً. حاول مرة أخرى بعد {0} س.",
  "Something went wrong on the server. Try again.": "حدث خطأ في الخادم. حاول مرة أخرى.",
  "This server has no room left for what you share.": "لم تبق في هذا الخادم مساحة لما تشاركه.",
  "The server is busy. Try again in a moment.": "الخادم مشغول. حاول مرة أخرى بعد لحظات.",
  "The server is out of space. Your change stays on this device.":
    "نفدت المساحة في الخادم. يبقى تغييرك على هذا الجهاز.",
  "This workspace is only yours. Create a Connected workspace to work with others.":
    "مساحة العمل هذه لك وحدك. أنشئ مساحة عمل متصلة للعمل مع الآخرين.",

  "Enter a valid email address.": "أدخل عنوان بريد إلكتروني صالحاً.",
  "Use at least 8 characters.": "استخدم 8 أحرف على الأقل.",
  "This email already has an account. Sign in instead.": "لهذا البريد الإلكتروني حساب بالفعل. سجّل الدخول به.",
  "That email or password is not right.": "البريد الإلكتروني أو كلمة المرور غير صحيحة.",
  "Google sign-in was connected since. Continue with Google, then change your password in Settings to use it again.":
    "رُبط تسجيل الدخول بـ Google منذ ذلك الحين. تابع باستخدام Google، ثم غيّر كلمة مرورك من الإعدادات لتعود صالحة.",
  "That password is not right.": "كلمة المرور غير صحيحة.",
  "This link has expired. Ask for a new one.": "انتهت صلاحية هذا الرابط. اطلب رابطاً جديداً.",
  "To confirm this address, sign in to the account that it is for.":
    "لتأكيد هذا العنوان، سجّل الدخول إلى الحساب الذي سيحمله.",
  "This server cannot send email yet. Ask its administrator.":
    "لا يستطيع هذا الخادم إرسال البريد الإلكتروني بعد. راجع المسؤول عنه.",
  "Add a password first, so that you can still sign in.":
    "أضف كلمة مرور أولاً لتتمكن من تسجيل الدخول بعد ذلك.",
  "That Google sign-in took too long. Try again.": "استغرق تسجيل الدخول بـ Google وقتاً طويلاً. حاول مرة أخرى.",
  "Google sign-in is not set up on this server": "تسجيل الدخول بـ Google غير مُعدّ على هذا الخادم",

  "Choose a name of up to 80 characters.": "اختر اسماً لا يتجاوز 80 حرفاً.",
  "The name does not match.": "الاسم غير مطابق.",
  "This person is already in the workspace.": "هذا الشخص موجود في مساحة العمل بالفعل.",
  "This invitation is no longer valid.": "لم تعد هذه الدعوة صالحة.",
  "This workspace is encrypted. Unlock your notes and try again.":
    "مساحة العمل هذه مشفّرة. افتح قفل ملاحظاتك وحاول مرة أخرى.",

  "This is not a picture the server accepts.": "هذه ليست صورة يقبلها الخادم.",
  "The workspace's storage is full.": "امتلأت مساحة التخزين في مساحة العمل.",
  "This workspace has no room for more notes. Your change stays on this device.":
    "لم تبق في مساحة العمل هذه مساحة لمزيد من الملاحظات. يبقى تغييرك على هذا الجهاز.",
  "This file is no longer on the server.": "لم يعد هذا الملف موجوداً على الخادم.",

  "A notes password is already set. Close this and unlock your notes with it.":
    "سبق تعيين كلمة مرور للملاحظات. أغلق هذه النافذة وافتح بها قفل ملاحظاتك.",
  "That code is not right, or it has expired.": "هذا الرمز غير صحيح أو انتهت صلاحيته.",
  "An email cannot reset this password. Use your backup code.":
    "لا يمكن تغيير كلمة المرور هذه بالبريد الإلكتروني. استخدم رمزك الاحتياطي.",

  "This template is no longer shared.": "لم يعد هذا القالب مشتركاً.",
  "Support chat isn't available here. Write to us instead.":
    "محادثة الدعم غير متاحة هنا. اكتب إلينا بدلاً من ذلك.",
  "This page is no longer shared.": "لم تعد هذه الصفحة مشتركة.",
  "To let people comment or edit, move the page to a team workspace.":
    "ليتمكن الآخرون من التعليق أو التعديل، انقل الصفحة إلى مساحة عمل فريق.",
  "This link only shows the page. Open it in your browser.": "هذا الرابط يعرض الصفحة فقط. افتحه في متصفحك.",
  "That address is taken. Choose another.": "هذا العنوان مستخدم. اختر عنواناً آخر.",
  "Use letters a to z, digits and dashes.": "استخدم الحروف من a إلى z والأرقام والشرطات.",
  "Photo search isn't set up on this server.": "البحث عن الصور غير مُعدّ على هذا الخادم.",

  "This model isn't offered here.": "هذا النموذج غير متاح هنا.",
  "Ruvel AI isn't offered on this server. Use your own API key in the agent's settings.":
    "لا يوفّر هذا الخادم ذكاء Ruvel. استخدم مفتاح API خاصاً بك من إعدادات الوكيل.",
  "Web search isn't set up on this server. Turn it off in the agent's settings.":
    "البحث في الويب غير مُعدّ على هذا الخادم. أوقفه من إعدادات الوكيل.",
  "You have used this month's Ruvel AI. Use your own API key in the agent's settings.":
    "استهلكت حصتك من ذكاء Ruvel لهذا الشهر. استخدم مفتاح API خاصاً بك من إعدادات الوكيل.",
  "Ruvel AI isn't set up correctly on this server.": "لم يُعدّ ذكاء Ruvel على هذا الخادم إعداداً صحيحاً.",
  "Ruvel AI is not answering. Try again.": "لا يستجيب ذكاء Ruvel. حاول مرة أخرى.",
  "Voice isn't set up on this server. Add your own API keys in Settings.":
    "الصوت غير مُعدّ على هذا الخادم. أضف مفاتيح API خاصة بك من الإعدادات.",
  "The speech service is not answering. Try again.": "لا تستجيب خدمة الصوت. حاول مرة أخرى.",
  "Chats of encrypted workspaces stay on the device.": "تبقى محادثات مساحات العمل المشفّرة على الجهاز.",
  "This person owns a workspace with others. It needs another owner first.":
    "يملك هذا الشخص مساحة عمل فيها آخرون، ولا بد من نقل ملكيتها أولاً.",
  "This app is not known here. Add the connector again.": "هذا التطبيق غير معروف هنا. أضف الموصل من جديد.",

  "This workspace has as many of these as the server accepts. Remove one first.":
    "بلغت مساحة العمل هذه أكبر عدد يقبله الخادم منها. احذف واحداً أولاً.",
  "Use a public https address.": "استخدم عنوان https عاماً.",
  "This key does not work. Make a new one in the integration's settings.":
    "هذا المفتاح لا يعمل. أنشئ مفتاحاً جديداً من إعدادات التكامل.",
  "This key may only read.": "هذا المفتاح للقراءة فقط.",
  "This page is locked against edits in Ruvel.": "هذه الصفحة مقفلة في Ruvel ولا يمكن تعديلها.",
};
