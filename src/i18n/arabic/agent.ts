/** What the agent's runs say to people: models, providers and their failures. */
export const agentTexts: Record<string, string> = {
  "Add your API key in the agent's settings first.": "أضف أولاً مفتاح API الخاص بك في إعدادات الوكيل.",
  "Choose a provider and model in the agent's settings.": "اختر مزوّداً ونموذجاً في إعدادات الوكيل.",
  "The address in the agent's settings must begin with https:// or http://.":
    "يجب أن يبدأ العنوان في إعدادات الوكيل بـ https:// أو http://.",
  "This is no API key. Check it in the agent's settings.": "ليس هذا مفتاح API. تحقّق منه في إعدادات الوكيل.",
  "The AI provider could not be reached. Check your connection and its address.":
    "تعذّر الوصول إلى مزوّد الذكاء الاصطناعي. تحقّق من اتصالك ومن عنوانه.",
  "The answer of the AI provider broke off. Try again.": "انقطع رد مزوّد الذكاء الاصطناعي. حاول مرة أخرى.",
  "The AI provider sent an answer that can't be read.": "أرسل مزوّد الذكاء الاصطناعي رداً لا يمكن قراءته.",
  "The AI provider answered {0}.": "أجاب مزوّد الذكاء الاصطناعي بالرمز {0}.",
  "The AI provider answered {0}. Check the API key in the agent's settings.":
    "أجاب مزوّد الذكاء الاصطناعي بالرمز {0}. تحقّق من مفتاح API في إعدادات الوكيل.",
  "The AI provider answered {0}: {1} Check the API key in the agent's settings.":
    "أجاب مزوّد الذكاء الاصطناعي بالرمز {0}: {1} تحقّق من مفتاح API في إعدادات الوكيل.",
  "The AI provider answered {0}: {1}": "أجاب مزوّد الذكاء الاصطناعي بالرمز {0}: {1}",
  "The AI provider answered: {0}": "أجاب مزوّد الذكاء الاصطناعي: {0}",
  "This provider can't search the web from Ruvel. Pick Claude, ChatGPT, Gemini, Grok or OpenRouter, or turn web search off.":
    "لا يستطيع هذا المزوّد البحث في الويب من Ruvel. اختر Claude أو ChatGPT أو Gemini أو Grok أو OpenRouter، أو أوقف البحث في الويب.",
  "The last few tries didn't work, so I stopped rather than keep paying for the same mistake. Tell me what to change, or press Continue.":
    "لم تنجح المحاولات الأخيرة، فتوقفت بدل أن تدفع مرة بعد مرة ثمن الخطأ نفسه. قل لي ما الذي أغيّره، أو اضغط «متابعة».",
  "I stopped after {0} steps so a run can't quietly run up your bill. Press Continue to keep going.":
    "توقفت بعد {0} خطوة كي لا ترتفع فاتورتك دون أن تنتبه. اضغط «متابعة» لأكمل.",

  // What a change is called that waits for an answer
  "Build “{0}”": "إنشاء «{0}»",
  "Add to a database": "إضافة إلى قاعدة بيانات",
  "Add a dashboard": "إضافة لوحة معلومات",
  "Delete rows": "حذف صفوف",
  "Change rows": "تغيير صفوف",
  "Edit a page": "تعديل صفحة",
  "Change a dashboard": "تغيير لوحة معلومات",
  "Change a database's views": "تغيير طرق عرض قاعدة بيانات",
  "Add to a page": "إضافة إلى صفحة",
  "Undo the last change": "التراجع عن آخر تغيير",
};
