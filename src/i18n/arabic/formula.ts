/** Formulas: their messages, and what the function reference says. */
export const formulaTexts: Record<string, string> = {
  "Write a formula": "اكتب معادلة",
  "This formula is too long": "هذه المعادلة أطول من اللازم",
  "This formula is nested too deeply": "في هذه المعادلة تداخل أكثر من اللازم",
  "This formula is too complex to finish": "هذه المعادلة أعقد من أن تُحسب",
  "This text is missing its closing quote": "ينقص هذا النص علامة الاقتباس الختامية",
  "The formula ends too early": "تنتهي المعادلة قبل اكتمالها",
  "Expected a function name after “.”": "يُنتظر اسم دالة بعد «.»",
  "Expected a number for value": "يُنتظر رقم هنا",
  "Expected a number for {0}": "تحتاج {0} إلى رقم",
  "Expected a date": "يُنتظر تاريخ",
  "Expected “{0}”": "يُنتظر «{0}»",
  "Unexpected “{0}”": "لا مكان هنا لـ«{0}»",
  'Unknown name “{0}”. Wrap text in quotes, or use prop("{1}")':
    'الاسم «{0}» غير معروف. ضع النص بين علامتي اقتباس، أو استخدم prop("{1}")',
  "Unknown function “{0}”": "الدالة «{0}» غير معروفة",
  "Unknown date unit “{0}”": "وحدة الوقت «{0}» غير معروفة",
  "“{0}” is not a date": "«{0}» ليس تاريخاً",
  "“{0}” is not a valid pattern": "«{0}» ليس نمطاً صالحاً",
  "{0} needs {1} argument": "تحتاج {0} إلى قيمة واحدة",
  "{0} needs {1} arguments": "عدد القيم التي تحتاجها {0}: {1}",
  "{0} needs a list": "تحتاج {0} إلى قائمة",
  "{0} needs an expression for its items, like current > 3": "تحتاج {0} إلى تعبير لعناصرها، مثل current > 3",
  "{0} takes name, value pairs and then an expression": "تأخذ {0} أزواجاً من اسم وقيمة، ثم تعبيراً",
  "{0} needs a plain name to assign": "تحتاج {0} إلى اسم بسيط تُعطى له القيمة",
  "if() takes a condition, a value if true, and a value if false":
    "تأخذ if() شرطاً، وقيمة إذا تحقق، وقيمة إذا لم يتحقق",
  'prop() takes one property name, like prop("Price")': 'تأخذ prop() اسم خاصية واحدة، مثل prop("Price")',
  "prop() needs the property name in quotes": "تحتاج prop() إلى اسم الخاصية بين علامتي اقتباس",
  "formatNumber() takes 0 to 100 decimal places": "تأخذ formatNumber() من 0 إلى 100 منزلة عشرية",
  "Invalid date": "تاريخ غير صالح",

  Special: "خاص",

  "Returns the first value when the condition is true, otherwise the second.":
    "تعطي القيمة الأولى إذا تحقّق الشرط، وإلا فالثانية.",
  "The value after the first condition that is true, otherwise the last one.":
    "القيمة التي تلي أول شرط يتحقق، وإلا فالقيمة الأخيرة.",
  "True when every value is true. Also written a and b.": "صحيح إذا صحّت كل القيم. تُكتب أيضاً a and b.",
  "True when at least one value is true. Also written a or b.":
    "صحيح إذا صحّت قيمة واحدة على الأقل. تُكتب أيضاً a or b.",
  "True when the value is false or empty. Also written not a.":
    "صحيح إذا كانت القيمة خاطئة أو فارغة. تُكتب أيضاً not a.",
  "True when there is no value; 0 and an unticked checkbox count as empty too.":
    "صحيح إذا لم توجد قيمة؛ ويُعد الصفر وخانة الاختيار غير المحددة فارغين أيضاً.",
  "Number of characters in text, or items in a list.": "عدد الأحرف في نص، أو العناصر في قائمة.",
  "The value as text.": "القيمة كنص.",
  "True when both values are the same. Also written a == b.": "صحيح إذا تساوت القيمتان. تُكتب أيضاً a == b.",
  "True when the values differ. Also written a != b.": "صحيح إذا اختلفت القيمتان. تُكتب أيضاً a != b.",
  "Names a value so the expression can reuse it.": "تسمّي قيمة ليستخدمها التعبير أكثر من مرة.",
  "Names several values, each of which can use the ones before it.":
    "تسمّي عدة قيم، ويمكن لكل منها استخدام ما قبلها.",

  "Joins texts into one text, or lists into one list.": "تجمع النصوص في نص واحد، أو القوائم في قائمة واحدة.",
  "The items of a list as one text, with the separator between them.":
    "عناصر القائمة في نص واحد، وبينها الفاصل.",
  "Cuts text into a list wherever the separator stands.": "تقسم النص إلى قائمة عند كل فاصل.",
  "The part of a text from one position up to another, counted from 0.":
    "جزء النص من موضع إلى آخر، والعد من 0.",
  "True when the text holds the search text.": "صحيح إذا احتوى النص على النص المطلوب.",
  "True when a regular expression matches somewhere in the text.": "صحيح إذا طابق تعبير نمطي موضعاً في النص.",
  "Every part of the text that a regular expression matches, as a list.":
    "كل أجزاء النص التي يطابقها تعبير نمطي، في قائمة.",
  "Replaces the first match of a regular expression.": "تستبدل أول ما يطابقه تعبير نمطي.",
  "Replaces every match of a regular expression.": "تستبدل كل ما يطابقه تعبير نمطي.",
  "The text in lower case.": "النص بأحرف لاتينية صغيرة.",
  "The text in upper case.": "النص بأحرف لاتينية كبيرة.",
  "The text without spaces at its start and end.": "النص بلا مسافات في أوله وآخره.",
  "The text repeated a number of times.": "النص مكرراً عدداً من المرات.",
  "Fills the start of the text until it has the given length.": "تملأ أول النص حتى يبلغ الطول المطلوب.",
  "Fills the end of the text until it has the given length.": "تملأ آخر النص حتى يبلغ الطول المطلوب.",
  "The label of a link (shown as plain text in Ruvel).": "تسمية رابط (تظهر كنص عادي في Ruvel).",
  "Styles text (shown as plain text in Ruvel).": "تنسّق النص (يظهر كنص عادي في Ruvel).",
  "The text without styles.": "النص بلا تنسيق.",

  "The sum of two numbers. Also written a + b.": "مجموع رقمين. تُكتب أيضاً a + b.",
  "The difference of two numbers. Also written a - b.": "الفرق بين رقمين. تُكتب أيضاً a - b.",
  "The product of two numbers. Also written a * b.": "حاصل ضرب رقمين. تُكتب أيضاً a * b.",
  "One number divided by another, or nothing when that is 0. Also written a / b.":
    "رقم مقسوماً على آخر، أو لا شيء إذا كان الآخر 0. تُكتب أيضاً a / b.",
  "What remains after a division. Also written a % b.": "باقي القسمة. تُكتب أيضاً a % b.",
  "A number raised to a power. Also written a ^ b.": "رقم مرفوعاً إلى قوة. تُكتب أيضاً a ^ b.",
  "The smallest of the numbers; lists count with all their items.":
    "أصغر الأرقام، وتُحسب القوائم بكل عناصرها.",
  "The largest of the numbers; lists count with all their items.": "أكبر الأرقام، وتُحسب القوائم بكل عناصرها.",
  "The total of the numbers; lists count with all their items.": "مجموع الأرقام، وتُحسب القوائم بكل عناصرها.",
  "The average of the numbers.": "متوسط الأرقام.",
  "The number in the middle when they are sorted.": "الرقم الأوسط بعد ترتيب الأرقام.",
  "The number without its sign.": "الرقم بلا إشارته.",
  "Rounds to a whole number, or to a number of decimal places.":
    "تقرّب إلى رقم صحيح، أو إلى عدد من المنازل العشرية.",
  "Rounds up to a whole number.": "تقرّب إلى الرقم الصحيح الأعلى.",
  "Rounds down to a whole number.": "تقرّب إلى الرقم الصحيح الأدنى.",
  "The square root.": "الجذر التربيعي.",
  "The cube root.": "الجذر التكعيبي.",
  "Euler's number raised to a power.": "عدد أويلر مرفوعاً إلى قوة.",
  "The natural logarithm.": "اللوغاريتم الطبيعي.",
  "The logarithm to base 10.": "اللوغاريتم للأساس 10.",
  "The logarithm to base 2.": "اللوغاريتم للأساس 2.",
  "1 for numbers above 0, -1 for those below, and 0 for 0.": "‏1 للأرقام فوق الصفر، و‎-1 لما تحته، و0 للصفر.",
  "The number π.": "العدد π.",
  "Euler's number.": "عدد أويلر.",
  "Reads text as a number; empty when it is none.": "تقرأ النص كرقم؛ وتبقى فارغة إن لم يكن رقماً.",
  'Formats a number: "number", "percent", "dollar", "euro", "pound", "yen" or "commas".':
    'تنسّق رقماً: "number" أو "percent" أو "dollar" أو "euro" أو "pound" أو "yen" أو "commas".',

  "The current date and time.": "التاريخ والوقت الآن.",
  "Today's date, without a time.": "تاريخ اليوم، بلا وقت.",
  "The minute of the hour, 0 to 59.": "الدقيقة من الساعة، من 0 إلى 59.",
  "The hour of the day, 0 to 23.": "الساعة من اليوم، من 0 إلى 23.",
  "The day of the week, from 1 for Monday to 7 for Sunday.": "يوم الأسبوع، من 1 للاثنين إلى 7 للأحد.",
  "The day of the month, 1 to 31.": "اليوم من الشهر، من 1 إلى 31.",
  "The number of the week in its year.": "رقم الأسبوع في سنته.",
  "The month, 1 to 12.": "الشهر، من 1 إلى 12.",
  "The year.": "السنة.",
  'Adds time: "years", "quarters", "months", "weeks", "days", "hours" or "minutes".':
    'تضيف وقتاً: "years" أو "quarters" أو "months" أو "weeks" أو "days" أو "hours" أو "minutes".',
  "Takes time away, in the same units as dateAdd().": "تطرح وقتاً بوحدات dateAdd() نفسها.",
  "Whole units of time from the second date to the first.":
    "وحدات الوقت الكاملة من التاريخ الثاني إلى الأول.",
  "Start of a date range (the date itself in Ruvel).": "بداية مدة (التاريخ نفسه في Ruvel).",
  "End of a date range (the date itself in Ruvel).": "نهاية مدة (التاريخ نفسه في Ruvel).",
  "The date as milliseconds since 1970.": "التاريخ بالملّي ثانية منذ 1970.",
  "The date at a number of milliseconds since 1970.": "التاريخ الذي يقابل عدداً من الملّي ثانية منذ 1970.",
  "Writes a date by a pattern, with words in brackets.": "تكتب التاريخ حسب نمط، والكلمات بين أقواس مربعة.",
  "Reads text as a date.": "تقرأ النص كتاريخ.",

  "The item at a position, counted from 0, or from the end when it is negative.":
    "العنصر في موضع ما، والعد من 0، أو من النهاية إذا كان سالباً.",
  "The first item of a list.": "أول عنصر في قائمة.",
  "The last item of a list.": "آخر عنصر في قائمة.",
  "The items from one position up to another.": "العناصر من موضع إلى آخر.",
  "The list in order, or in the order of what the key gives for each item.":
    "القائمة مرتبة، أو مرتبة حسب ما يعطيه المفتاح لكل عنصر.",
  "The list from its end to its start.": "القائمة من آخرها إلى أولها.",
  "The list without repeated items.": "القائمة بلا عناصر مكررة.",
  "True when the list holds the value.": "صحيح إذا احتوت القائمة على القيمة.",
  "First item where the condition (using current) is true.": "أول عنصر يتحقق له الشرط (باستخدام current).",
  "Position of the first item where the condition is true, or -1.": "موضع أول عنصر يتحقق له الشرط، أو ‎-1.",
  "The items for which the condition (using current) is true.":
    "العناصر التي يتحقق لها الشرط (باستخدام current).",
  "True when the condition is true for at least one item.": "صحيح إذا تحقّق الشرط لعنصر واحد على الأقل.",
  "True when the condition is true for every item.": "صحيح إذا تحقّق الشرط لكل العناصر.",
  "Transforms each item; use current and index.": "تحوّل كل عنصر؛ استخدم current وindex.",
  "Puts the items of inner lists into one list.": "تضع عناصر القوائم الداخلية في قائمة واحدة.",
  "Number of items in a list.": "عدد العناصر في قائمة.",

  "The id of this row.": "معرّف هذا الصف.",
  "The value of another property in this row.": "قيمة خاصية أخرى في هذا الصف.",
};
