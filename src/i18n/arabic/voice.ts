/** Dictation, recordings, meetings and their settings. */
export const voiceTexts: Record<string, string> = {
  Dictating: "إملاء",
  "Dictating, polished": "إملاء منقّح",
  "Transcribing…": "جارٍ تحويل الكلام إلى نص…",
  "Polishing…": "جارٍ تنقيح النص…",
  "Stop and add text (Enter or Space)": "أوقف التسجيل وأضف النص (Enter أو مفتاح المسافة)",
  "Stop and add the transcript": "أوقف التسجيل وأضف نص الاجتماع",
  "Cancel (Esc)": "إلغاء (Esc)",
  "No speech was heard. Try again a little closer to the microphone.":
    "لم يُسمع أي كلام. حاول مرة أخرى وأنت أقرب قليلاً إلى الميكروفون.",
  "{0} Added the plain transcript.": "{0} أُضيف النص كما قيل.",

  "Recording meeting": "تسجيل الاجتماع",
  "Recording meeting (microphone only)": "تسجيل الاجتماع (الميكروفون فقط)",
  "The call ended": "انتهت المكالمة",
  "Still in the meeting?": "هل ما زلت في الاجتماع؟",
  "Stopping in {0}s": "يتوقف التسجيل بعد {0} ث",
  "Keep recording": "متابعة التسجيل",
  "Stop recording and discard this meeting?": "هل تريد إيقاف التسجيل وتجاهل هذا الاجتماع؟",
  "A meeting is being recorded already.": "هناك اجتماع قيد التسجيل بالفعل.",
  "The call ended, so Ruvel stopped recording the meeting.": "انتهت المكالمة، فأوقف Ruvel تسجيل الاجتماع.",
  "The meeting was quiet for a while, so Ruvel stopped recording.":
    "ساد الصمت في الاجتماع مدة، فأوقف Ruvel التسجيل.",
  "No speech was heard in that recording.": "لم يُسمع أي كلام في ذلك التسجيل.",
  "Meeting transcripts run on Ruvel Voice, so they need your OK in an encrypted workspace.":
    "يكتب Ruvel Voice نصوص الاجتماعات، لذلك يحتاج إلى إذنك في مساحة عمل مشفّرة.",
  "Meeting notes are written out by Ruvel Voice, which needs a workspace in the cloud of a server that offers it.":
    "يكتب Ruvel Voice ملاحظات الاجتماعات، ويلزم لذلك مساحة عمل سحابية على خادم يوفّره.",
  "The notes of your meeting are written": "كُتبت ملاحظات اجتماعك",
  "Your meeting notes are waiting in": "ملاحظات اجتماعك تنتظرك في",
  "Meeting notes": "ملاحظات الاجتماع",
  "{0} call started": "بدأت مكالمة {0}",
  "Click to take meeting notes with Ruvel.": "انقر لتدوين ملاحظات الاجتماع مع Ruvel.",
  "{0} meeting, {1}": "اجتماع {0}، {1}",

  "Press **Space** on an empty line, **Ctrl + Space** anywhere, or type **/dictate** to turn your voice into text. Press **Ctrl + Win** (or type **/dictate polished**) to also clean it up with punctuation, paragraphs and lists. Press Space, Enter or Ctrl + Win to finish. Your own API keys are saved on this device only and sent only to the provider you choose.":
    "اضغط **مفتاح المسافة** في سطر فارغ، أو **Ctrl + Space** في أي مكان، أو اكتب **\u200E/dictate** لتحويل صوتك إلى نص. واضغط **Ctrl + Win** (أو اكتب **\u200E/dictate polished**) لترتيبه أيضاً بعلامات الترقيم والفقرات والقوائم. اضغط مفتاح المسافة أو Enter أو Ctrl + Win للإنهاء. تُحفظ مفاتيح API الخاصة بك على هذا الجهاز فقط، ولا تُرسل إلا إلى المزوّد الذي تختاره.",
  "Type /dictate to turn your voice into text, or /dictate polished to also clean it up with punctuation, paragraphs and lists. Tap Done to finish. Your own API keys are saved on this device only and sent only to the provider you choose.":
    "اكتب \u200E/dictate لتحويل صوتك إلى نص، أو \u200E/dictate polished لترتيبه أيضاً بعلامات الترقيم والفقرات والقوائم. انقر «تم» للإنهاء. تُحفظ مفاتيح API الخاصة بك على هذا الجهاز فقط، ولا تُرسل إلا إلى المزوّد الذي تختاره.",
  "Ruvel Voice": "Ruvel Voice",
  "Turned off: dictation in {0} uses your own keys below.":
    "متوقف: يستخدم الإملاء في {0} مفاتيحك الخاصة أدناه.",
  "Dictation and polishing in {0} run on Ruvel, with no key needed. Recordings go through Ruvel's server to the speech service that it uses, and are not kept.":
    "يعمل الإملاء والتنقيح في {0} على Ruvel دون حاجة إلى مفتاح. تمر التسجيلات عبر خادم Ruvel إلى خدمة الكلام التي يستخدمها، ولا تُحفظ.",
  "Offer to take notes when a Zoom, Teams or Google Meet call starts (stops by itself when the call ends)":
    "اقتراح تدوين الملاحظات عند بدء مكالمة Zoom أو Teams أو Google Meet (يتوقف وحده عند انتهاء المكالمة)",
  "Use my own API keys instead": "استخدام مفاتيح API الخاصة بي بدلاً من ذلك",
  "Speech to text": "تحويل الكلام إلى نص",
  "Language (optional)": "اللغة (اختيارية)",
  "Detect automatically, or a code like en or ar": "\u2067كشف تلقائي، أو رمز مثل en أو ar\u2069",
  Polishing: "التنقيح",
  "Used by /dictate polished: a language model rewrites the transcript as tidy notes.":
    "يستخدمه الأمر \u200E/dictate polished: يعيد نموذج لغوي كتابة النص كملاحظات مرتّبة.",
  "This device could not keep the settings.": "تعذّر على هذا الجهاز حفظ الإعدادات.",

  "Add a speech-to-text API key in Settings → Voice notes.":
    "أضف مفتاح API لتحويل الكلام إلى نص في الإعدادات ← الملاحظات الصوتية.",
  "Add a polishing API key in Settings → Voice notes.":
    "أضف مفتاح API للتنقيح في الإعدادات ← الملاحظات الصوتية.",
  "Choose a polishing model in Settings → Voice notes.":
    "اختر نموذجاً للتنقيح في الإعدادات ← الملاحظات الصوتية.",
  "Add your own speech-to-text key in Settings to write out recordings in an encrypted workspace.":
    "أضف مفتاحك الخاص لتحويل الكلام إلى نص في الإعدادات لكتابة التسجيلات في مساحة عمل مشفّرة.",
  "The API address in Settings → Voice notes must begin with https:// or http://.":
    "يجب أن يبدأ عنوان API في الإعدادات ← الملاحظات الصوتية بـ https:// أو http://.",
  "This is no API key. Check it in Settings → Voice notes.":
    "هذا ليس مفتاح API. تحقّق منه في الإعدادات ← الملاحظات الصوتية.",
  "The provider could not be reached. Check your connection and its address in Settings → Voice notes.":
    "تعذّر الوصول إلى المزوّد. تحقّق من اتصالك ومن عنوانه في الإعدادات ← الملاحظات الصوتية.",
  "Transcription failed ({0})": "تعذّر تحويل الكلام إلى نص ({0})",
  "Transcription failed ({0}): {1}": "تعذّر تحويل الكلام إلى نص ({0}): {1}",
  "Polishing failed ({0})": "تعذّر تنقيح النص ({0})",
  "Polishing failed ({0}): {1}": "تعذّر تنقيح النص ({0}): {1}",
};
