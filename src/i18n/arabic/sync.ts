/** The open workspace, its way to the server, and the notes key. */
export const syncTexts: Record<string, string> = {
  "This workspace is encrypted and is not unlocked": "مساحة العمل هذه مشفّرة ولم يُفتح قفلها",
  "Your notes key does not open this workspace": "مفتاح ملاحظاتك لا يفتح مساحة العمل هذه",
  "Your notes are on their way: {0} pages so far.": "ملاحظاتك في الطريق: وصل منها حتى الآن {0} من الصفحات.",
  "“{0}” is too large to sync": "«{0}» أكبر من أن تُزامَن",
  "A page could not be synced": "تعذّرت مزامنة إحدى الصفحات",
  "Open this workspace and wait until it has synced, then try again.":
    "افتح مساحة العمل هذه وانتظر حتى تكتمل مزامنتها، ثم حاول مرة أخرى.",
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
  "The server was restored from a backup": "استُعيد الخادم من نسخة احتياطية",
  "This device joined its notes with the backup and sends what it lacks. Earlier states of a page are in its version history.":
    "دمج هذا الجهاز ملاحظاته مع النسخة الاحتياطية، وهو يرسل ما ينقصها. تجد الحالات السابقة لكل صفحة في سجل إصداراتها.",
  "And {0} more.": "و{0} أخرى.",
  "{0} of {1} used": "استُخدم {0} من {1}",
};
