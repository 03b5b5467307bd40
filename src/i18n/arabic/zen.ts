/** Writing with nothing around the words. */
export const zenTexts: Record<string, string> = {
  "Leave Zen": "الخروج من وضع التركيز",
  "Only you and the words": "أنت والكلمات فقط",
  "Back to everything around the page": "العودة إلى كل ما حول الصفحة",

  // The bar
  "Leave Zen: Esc twice": "الخروج من وضع التركيز: Esc مرتين",
  "Focus: Paragraph": "الإبراز: الفقرة",
  "Focus: Section": "الإبراز: القسم",
  "Focus: Off": "الإبراز: متوقف",
  "Theme: Paper": "السمة: ورق",
  "Theme: Night": "السمة: ليل",
  "Theme: Dusk": "السمة: غسق",
  "Theme: Norvi": "السمة: Norvi",
  Map: "خريطة الصفحات",
  Focus: "التركيز",
  "Typing sound": "صوت الكتابة",
  "Soft keyboard clicks as you type": "نقرات خفيفة للوحة المفاتيح أثناء الكتابة",
  "Smaller text": "نص أصغر",
  "Larger text": "نص أكبر",
  "Reset text size": "إعادة حجم النص إلى الأصل",
  Timer: "المؤقّت",
  "Focus timer: a stretch of focus, then a short break": "مؤقّت التركيز: فترة تركيز ثم استراحة قصيرة",
  "{0} min": "{0} د",
  "Break {0}": "استراحة {0}",
  "{0} words": "الكلمات: {0}",
  "{0} words · +{1}": "الكلمات: {0} · +{1}",
  Goal: "الهدف",
  "Writing goal": "هدف الكتابة",

  // What is said at the lower edge
  "Map ({0}) · top edge for controls · Esc twice to leave":
    "خريطة الصفحات ({0}) · الأدوات عند الحافة العليا · Esc مرتين للخروج",
  "Map · top edge for controls · Esc twice to leave":
    "خريطة الصفحات · الأدوات عند الحافة العليا · Esc مرتين للخروج",
  "Top edge for controls": "الأدوات عند الحافة العليا",
  "Esc again to leave Zen": "اضغط Esc مرة أخرى للخروج من وضع التركيز",
  "Break · {0}": "استراحة · {0}",
  Skip: "تخطٍّ",
  "Ready for another round?": "هل أنت مستعد لجولة أخرى؟",
  "Start {0} min": "ابدأ {0} د",
  "Not now": "ليس الآن",
};
