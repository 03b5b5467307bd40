/** The open workspace, its way to the server, and the notes key. */
export const syncTexts: Record<string, string> = {
  "This workspace is encrypted and is not unlocked": "مساحة العمل هذه مشفّرة ولم يُفتح قفلها",
  "Your notes key does not open this workspace": "مفتاح ملاحظاتك لا يفتح مساحة العمل هذه",
  "Your notes are on their way: {0} pages so far.": "ملاحظاتك في الطريق: وصل منها حتى الآن {0} من الصفحات.",
  "“{0}” is too large to sync": "«{0}» أكبر من أن تُزامَن",
  "A page could not be synced": "تعذّرت مزامنة إحدى الصفحات",
  "Open this workspace and wait until it has synced, then try again.":
    "افتح مساحة العمل هذه وانتظر حتى تكتمل مزامنتها، ثم حاول مرة أخرى.",
  "{0} of {1} used": "استُخدم {0} من {1}",
};
