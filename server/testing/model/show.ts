import type { z } from "zod";
import type { Conversation } from "./conversation.ts";
import type { replySchema } from "./script.ts";
import { trackerPlan } from "./trackerPlan.ts";

const asksForTracker =
  /\b(track(er|s)?|build|manage|organi[sz]e|plan|system|dashboard)\b|تتبع|متابعة|أتابع|ابن|أنشئ|نظام|إدارة|لوحة/i;
const asksForChange =
  /\b(add|change|rename|also|more|priority|column|property)\b|أضف|غير|غيّر|عدل|عدّل|أيضا|عمود/i;
const isArabic = (text: string) => /\p{Script=Arabic}/u.test(text);

type ShownReply = z.input<typeof replySchema>;

/**
 * What the stand-in does when nobody scripted it, so that people can try the whole road without a key: a tracker
 * when one is asked for, then a change of it, and words for everything else.
 */
export function playShow(asked: Conversation): ShownReply {
  const { calls, request, system, tools } = asked;
  const lang = isArabic(request) ? "ar" : "en";
  const last = calls.at(-1);
  // Whoever has a dictation tidied wants the same words back.
  if (tools.length === 0 && /dictation|transcript/i.test(system)) return { text: request };
  // Three lines with arrows are what the first build of a workspace asks for.
  const isFirst = system.includes("→ ");
  if (!last && tools.includes("build_workspace") && (isFirst || wantsTracker(request))) {
    return { text: words[lang].planning, calls: [{ name: "build_workspace", arguments: trackerPlan(lang) }] };
  }
  if (!last && tools.includes("list_databases") && asksForChange.test(request)) {
    return { calls: [{ name: "list_databases" }] };
  }
  if (last?.name === "list_databases") {
    const change = addedProperty(last.result, lang);
    if (change) return { calls: [{ name: "extend_database", arguments: change }] };
  }
  if (last) return { text: isFirst ? `${words[lang].done}\n\n${words[lang].next}` : words[lang].done };
  return { text: words[lang].talk, pause: 30 };
}

const wantsTracker = (request: string) => asksForTracker.test(request) && !/^\s*(add|أضف)/i.test(request);

const words = {
  en: {
    planning: "I'll make two linked databases and a dashboard that adds them up.",
    done: "It stands. Change anything by hand, or tell me what to add.",
    next: "→ Add a budget to each project\n→ Show what is due this week\n→ Add the people I work with",
    talk: [
      "This answer comes from the stand-in model, which always says the same.",
      "It is long enough to watch it grow, **with bold words** and a list:",
      "- first a plan,\n- then a page that works,\n- and one key that takes it back.",
    ].join("\n\n"),
  },
  ar: {
    planning: "سأنشئ قاعدتي بيانات مترابطتين ولوحة تجمع أرقامهما.",
    done: "اكتمل العمل. عدّل ما تشاء بنفسك، أو أخبرني بما ينقص.",
    next: "→ أضف ميزانية لكل مشروع\n→ اعرض ما يستحق هذا الأسبوع\n→ أضف الأشخاص الذين أعمل معهم",
    talk: [
      "هذا الرد من النموذج البديل، وهو يقول الكلام نفسه دائمًا.",
      "وهو طويل بما يكفي لتراه يُكتب، **مع كلمات عريضة** وقائمة:",
      "- خطة أولًا،\n- ثم صفحة تعمل،\n- ومفتاح واحد يعيد كل شيء.",
    ].join("\n\n"),
  },
};

const priorities = {
  en: { name: "Priority", options: ["High", "Medium", "Low"] },
  ar: { name: "الأولوية", options: ["عالية", "متوسطة", "منخفضة"] },
};

/** A change of the database that was made last; null when there is none. */
function addedProperty(listed: string, lang: "en" | "ar"): Record<string, unknown> | null {
  let databases: { id: string; properties: { name: string }[] }[] = [];
  try {
    ({ databases } = JSON.parse(listed));
  } catch {
    // A refusal is no list.
  }
  const database = databases.at(-1);
  if (!database) return null;
  const { name, options } = priorities[lang];
  const [high, medium, low] = options;
  const colors = { [high ?? ""]: "red", [medium ?? ""]: "yellow", [low ?? ""]: "gray" };
  const isThere = database.properties.some((property) => property.name === name);
  const property = isThere
    ? { name: lang === "ar" ? "ملاحظات" : "Notes", type: "text" }
    : { name, type: "select", options: options.map((option) => ({ name: option, color: colors[option] })) };
  return { database: database.id, properties: [property] };
}
