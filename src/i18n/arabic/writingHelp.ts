/** Writing help at the line being written. */
export const writingHelpTexts: Record<string, string> = {
  "Writing help": "المساعدة في الكتابة",
  "What Ruvel AI should write": "ما الذي تريد أن يكتبه ذكاء Ruvel",
  "Ask Ruvel AI to write anything…": "اطلب من ذكاء Ruvel أن يكتب أي شيء…",
  "What should I do with the selection?": "ماذا أفعل بالتحديد؟",
  "Ask for anything, or pick below…": "اطلب ما تشاء، أو اختر مما يلي…",
  "Continue writing": "متابعة الكتابة",
  "Improve writing": "تحسين الكتابة",
  Research: "البحث في",
  "Research this": "البحث في هذا",
  "Find facts about what you're writing (or what you type above)":
    "ابحث عن معلومات حول ما تكتبه (أو ما تكتبه في الأعلى)",
  "Replace selection": "استبدال التحديد",
  Insert: "إدراج",
  Discard: "تجاهل",
  "No text came back. Try again?": "لم يصل أي نص. هل تحاول مرة أخرى؟",
  "Ruvel AI is writing…": "يكتب ذكاء Ruvel…",
  "Searching the web…": "جارٍ البحث في الويب…",
  "Open the agent": "فتح الوكيل",
  "Set up the Ruvel agent first, in the agent's settings.": "أعِدّ وكيل Ruvel أولاً من إعدادات الوكيل.",
  "That paragraph isn't on screen any more, so the text is copied instead: paste it where you want it.":
    "لم تعد تلك الفقرة على الشاشة، فنُسخ النص بدلاً من ذلك: الصقه حيث تريد.",
  "This text is behind your notes password, so Ruvel AI doesn't read it.":
    "هذا النص محمي بكلمة مرور ملاحظاتك، لذلك لا يقرؤه ذكاء Ruvel.",
};
