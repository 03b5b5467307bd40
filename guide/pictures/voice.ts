/*
 * Shows dictation, a kept voice note and the choice of a speech provider, with a local fake
 * service in place of a real one. The hears function starts that service, hands it the texts to
 * answer with and enters its address in the settings, so it has to run before anything is
 * recorded. The first two steps share those prepared answers, and the last one only fills in the
 * provider form for a picture.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { startFakeUpstream } from "../../server/fakeUpstream.ts";
import { beginPage, block, choosesBlock } from "./newPage.ts";

/** A speech service that has heard this. */
async function hears(reader: Reader, ...texts: string[]): Promise<void> {
  const speech = await startFakeUpstream();
  // The service lives as long as the tab, because later steps still send recordings to it.
  reader.tab.once("close", () => void speech.close());
  const replies = texts.map((text) => ({ from: "speech", text }));
  await fetch(`${speech.url}/script`, { method: "POST", body: JSON.stringify(replies) });
  await reader.clicks("Settings");
  await reader.clicks("Voice notes");
  const choice = reader.tab.getByLabel(reader.says("Provider"), { exact: true }).first();
  await choice.selectOption("Other (OpenAI-compatible)");
  await reader.control("API address").fill(`${speech.url}/v1`);
  await reader.tab.getByLabel(reader.says("API key"), { exact: true }).first().fill("key");
  await reader.presses("Escape");
}

/**
 * Waiting for this clock text makes sure that about a second has been recorded before a recording
 * is ended.
 */
const second = (reader: Reader) => reader.tab.getByText("0:01").filter({ visible: true }).first();

export const walk: Walk = {
  Dictate: async (reader) => {
    const list = reader.own("Bread, olives and a lemon", "خبز وزيتون وليمونة");
    const words = reader.own("and candles for Friday", "وشموع ليوم الجمعة");
    // Three texts for three recordings: the list for the first dictation, the words for the
    // second, and the words once more for the voice note in the next step. A further recording
    // needs a further text here.
    await hears(reader, list, words, words);
    await beginPage(reader, reader.own("Shopping", "المشتريات"));
    await reader.presses("Space");
    await reader.sees(second(reader));
    await reader.presses("Enter");
    await reader.sees(block(reader, list));
    await reader.presses("Control+Space");
    await reader.sees(second(reader));
    const recorder = reader.tab.locator(".recorder-bar");
    await reader.picture("dictating", {
      of: [reader.control("Page title"), recorder],
      size: [500, 140],
      margin: 28,
      marks: [["before", recorder.locator(".recorder-dot")]],
    });
    await reader.presses("Enter");
    await reader.sees(block(reader, words));
  },

  "Keep a recording": async (reader) => {
    await reader.presses("End", "Enter");
    await choosesBlock(reader, "Voice note");
    await reader.sees(second(reader));
    await reader.clicks("Done");
    await reader.sees(reader.tab.locator(".voice-note-words"));
  },

  "Use a key of your own": async (reader) => {
    await reader.clicks("Settings");
    await reader.clicks("Voice notes");
    // Looking inside the first provider section keeps the labels from matching fields of the same
    // name elsewhere in the settings.
    const section = reader.tab.locator(".voice-provider").first();
    const choice = section.getByLabel(reader.says("Provider"), { exact: true });
    await choice.selectOption("Deepgram");
    const key = section.getByLabel(reader.says("API key"), { exact: true });
    await key.fill("0123456789abcdef");
    await reader.sees("Get a key");
    await reader.picture("key", {
      of: [section.locator("h3"), section.locator(".field").last()],
      margin: 32,
      marks: [
        ["before", choice],
        ["before", key],
      ],
    });
  },
};
