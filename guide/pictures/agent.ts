/*
 * Plays the steps of the guide's article on the agent in a browser and takes its pictures on the
 * way. The reader carries the language: says() finds the app's own labels in it, and own() picks
 * between the English and the Arabic text given here. Answers come from a fake model that the
 * first step starts and connects, so the steps up to the last depend on that one having run with
 * the same reader.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { startFakeUpstream } from "../../server/fakeUpstream.ts";
import { beginPage, block } from "./newPage.ts";

const card = (reader: Reader) => reader.tab.getByRole("group", { name: reader.says("Approve change") });
const setup = (reader: Reader) => reader.tab.locator(".agent-setup");

/**
 * Meant for requests that lead to a change of the workspace, because it returns only once the card
 * that asks for approval is seen. A plain answer in words would leave it waiting.
 */
async function asks(reader: Reader, english: string, arabic: string): Promise<void> {
  await reader.control("Message the agent").fill(reader.own(english, arabic));
  await reader.presses("Enter");
  await reader.sees(card(reader));
}

/** Addresses of models, which play a small show unless they were told what to answer. */
const models = new WeakMap<Reader, string>();

/**
 * Needs the agent's setup to be open. The server lives as long as the tab of its reader, and its
 * address is kept in models so that willAnswer can reach it later.
 */
async function usesModel(reader: Reader): Promise<void> {
  const model = await startFakeUpstream();
  reader.tab.once("close", () => void model.close());
  models.set(reader, model.url);
  await reader.control("Provider", setup(reader)).selectOption("Other (OpenAI-compatible)");
  await reader.control("Address", setup(reader)).fill(`${model.url}/v1`);
  await reader.control("API key", setup(reader)).fill("key");
  await reader.clicks("Done", setup(reader));
}

/**
 * Lays the next answer ready, so it has to be awaited before the request is sent. It also needs
 * usesModel to have run for this reader, or there is no address to post to.
 */
const willAnswer = (reader: Reader, text: string) =>
  fetch(`${models.get(reader)}/script`, { method: "POST", body: JSON.stringify({ text }) });

export const walk: Walk = {
  "Have something built": async (reader) => {
    await reader.clicks("Agent");
    await usesModel(reader);
    await asks(reader, "Build a tracker for my projects", "ابنِ لي متابعة لمشاريعي");
    await reader.picture("plan", {
      of: [reader.tab.locator(".agent-log"), reader.tab.locator(".agent-composer")],
      margin: 4,
    });
    await reader.clicks("Apply");
    // The offer to undo shows that the change went through, and the next step goes on from there.
    await reader.sees("Undo last change");
  },

  "Change it, or take it back": async (reader) => {
    await asks(reader, "Add a priority", "أضف الأولوية");
    await reader.clicks("Apply");
    await reader.clicks("Undo last change");
    await reader.clicks("Pick a page to work in");
    await reader.tab.getByRole("dialog").getByText(reader.says("Reading list")).click();

    const errand = reader.own("Return the ladder", "إعادة السلّم");
    await beginPage(reader, reader.own("Errands", "مشاوير"));
    await reader.writes(errand);
    // Pressed twice to get from the text of the line to the block itself, which is then handed to
    // the agent as a selected block.
    await reader.presses("Control+a", "Control+a");
    await block(reader, errand).click({ button: "right" });
    await reader.clicks("Ask Ruvel AI");
    await reader.sees(reader.control("Clear selected blocks"));
    await reader.clicks("Minimize agent");
  },

  "Have a text written": async (reader) => {
    const invitation = reader.own("Bring a dish and a chair.", "أحضر طبقاً وكرسياً.");
    await beginPage(reader, reader.own("Invitation", "الدعوة"));
    await willAnswer(reader, invitation);
    await reader.presses("Control+j");
    // The empty text at the end stands for the Enter that sends the request.
    await reader.writes(reader.own("Invite the neighbours", "ادعُ الجيران"), "");
    await reader.sees("Discard");
    await reader.sees(block(reader, invitation));
    await reader.clicks("Done");
  },

  "Improve a sentence": async (reader) => {
    const sentence = reader.own(
      "On Saturday there will again be the eating together in our street.",
      "سيكون لدينا يوم السبت مرة أخرى القيام بالأكل معاً في شارعنا.",
    );
    const better = reader.own(
      "On Saturday our street eats together again.",
      "يوم السبت نجتمع من جديد على الطعام في شارعنا.",
    );
    await beginPage(reader, reader.own("Street party", "عشاء الحي"));
    await reader.writes(sentence);
    await willAnswer(reader, better);
    // Shift+Home selects from the cursor back to the start of the line. This covers the sentence
    // because writing left the cursor at its end.
    await reader.presses("Shift+Home", "Control+j");
    await reader.clicks("Improve writing");
    await reader.sees("Replace selection");
    await reader.picture("better", {
      of: [reader.control("Page title"), reader.tab.locator(".writing-help")],
      size: [520, 190],
      margin: 20,
    });
    await reader.clicks("Replace selection");
    await reader.sees(block(reader, better));
  },

  "Use a key of your own": async (reader) => {
    await reader.clicks("Agent");
    await reader.clicks("Agent settings");
    // Comes last for a reason: it turns the agent away from the fake model, so a step that relies
    // on prepared answers has no place after it.
    await reader.control("Provider", setup(reader)).selectOption("Claude (Anthropic)");
    await reader.control("API key", setup(reader)).fill("0123456789abcdef");
    await reader.clicks("Done");
  },
};
