/*
 * Has a fake model write a long answer into one block of a page with 2,000, types in another block
 * meanwhile and reports the longest pause of the tab. The model has to be chosen and given its
 * answer before the writing help is asked. Pauses are watched only once the first words have
 * arrived, and the answer must still be running when the typing ends.
 */
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { longAnswer, useModel, watchPauses } from "./agentPanel.ts";
import { atMost, type Measurement } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, sentence, shortPage, typingTimes } from "./openWorkspace.ts";

const blockCount = 2000;

/** Measures what somebody notices who writes on in a page while an answer is written into it. */
export async function benchWritingHelp(): Promise<Measurement[]> {
  const model = await startFakeUpstream();
  // Block 5 starts empty, so the text awaited in it later can only come from the answer.
  const blocks = Array.from({ length: blockCount }, (_, index) =>
    paragraph(`block_${index}`, index === 5 ? "" : sentence),
  );
  try {
    return await inWorkspace([shortPage, page("long", blocks, { title: "Long" })], async ({ tab }) => {
      await tab.locator(".agent-launcher").click();
      await useModel(tab, model.url);
      await tab.getByRole("button", { name: "Minimize agent" }).click();
      await tab.locator(".agent-launcher").waitFor();
      // Waits for the last block, so the whole page stands before anything is asked.
      await openPage(tab, "Long", blockSelector(`block_${blockCount - 1}`));

      await fetch(`${model.url}/script`, { method: "POST", body: JSON.stringify(longAnswer) });
      await tab.locator(`${blockSelector("block_5")} [contenteditable]`).click();
      await tab.keyboard.press("Control+j");
      await tab.getByRole("dialog", { name: "Writing help" }).waitFor();
      await tab.keyboard.type("Write everything");
      await tab.keyboard.press("Enter");
      await tab.locator(`${blockSelector("block_5")} [contenteditable]`, { hasText: "A sentence" }).waitFor();
      await tab.locator(`${blockSelector("block_3")} [contenteditable]`).click();
      const longestPause = await watchPauses(tab);
      // Its times are not used; the 120 keys keep somebody writing while the pauses are watched.
      await typingTimes(tab);
      const pause = await longestPause();
      // With the answer finished, part of the watched time would have been idle and the pause
      // would look too short.
      if (!(await tab.getByText("Ruvel AI is writing…").isVisible()))
        throw new Error("The answer ended too soon");
      return [
        atMost(`the longest pause while an answer is written into ${blockCount} blocks`, pause, 50, "ms"),
      ];
    });
  } finally {
    await model.close();
  }
}
