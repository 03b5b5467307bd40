/** The zeros of the scripts in which keyboards and spreadsheets write numbers: Arabic, Persian, Hindi, Bengali, Burmese. */
const zeros = ["٠", "۰", "०", "০", "၀"].map((zero) => zero.charCodeAt(0));

/** How far the wide letters of East Asian keyboards stand behind the plain ones. */
const wideOffset = 0xfee0;

/**
 * The text with the digits, blanks, signs and halves of a day that every program reads, and without marks for its
 * direction.
 */
export const latinText = (text: string): string =>
  text
    .replace(/[٠-٩۰-۹०-९০-৯၀-၉]/g, (digit) => {
      const code = digit.charCodeAt(0);
      return String(code - (zeros.findLast((zero) => zero <= code) ?? code));
    })
    .replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - wideOffset))
    .replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, "")
    .replace(/[−‒–—]/g, "-")
    .replace(/[’‘]/g, "'")
    .replaceAll("٪", "%")
    .replaceAll("،", ",")
    .replace(/\s/g, " ")
    .trim()
    .replace(/(:\d{2}) ?([صم])$/, (_all, minutes, half) => `${minutes} ${half === "م" ? "PM" : "AM"}`);
