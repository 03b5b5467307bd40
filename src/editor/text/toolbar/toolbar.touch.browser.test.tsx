/*
 * Checks that a button pressed at a caret marks what is typed next: "x y" comes out bold or as an
 * equation, and " or ", typed after the second press, is plain.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { closePage, markedText, openText, press } from "../../testing/pageFixture.tsx";

afterEach(closePage);

test("a mark is switched on before a word and off behind it", async () => {
  await openText("so |");
  await page.getByRole("button", { name: "Text style" }).click();
  for (const name of ["Bold", "Inline equation"]) {
    const button = page.getByRole("button", { name, exact: true });
    await button.click();
    await press("x y");
    await button.click();
    await press(" or ");
  }
  await expect.poll(markedText).toBe("so **x y** or $$x y$$ or |");
});
