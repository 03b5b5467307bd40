/*
 * Runs the toolbar over selected text in a real browser, from the click on a button to the text
 * that is stored. In the strings, a pair of bars encloses the selection and a single bar is the
 * caret, so one comparison checks the text and the place in it together.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import {
  changeElsewhere,
  closePage,
  contents,
  markedText,
  openText,
  press,
} from "../../testing/pageFixture.tsx";

afterEach(closePage);

const toolbar = page.getByRole("toolbar", { name: "Text style" });

test("selected text is formatted and coloured, and stays selected", async () => {
  await openText("some |words| here");
  await toolbar.getByRole("button", { name: "Bold" }).click();
  await expect.poll(markedText).toBe("some **|words|** here");
  await toolbar.getByRole("button", { name: "Color" }).click();
  await toolbar.getByRole("menuitemradio", { name: "Red text" }).click();
  await expect.poll(markedText).toBe("some {red}**|words|**{red} here");
  // The default colour takes away the colour alone; the bold given before must survive it.
  await toolbar.getByRole("menuitemradio", { name: "Default text color" }).click();
  await expect.poll(markedText).toBe("some **|words|** here");
  await press("{ArrowRight}");
  await expect.element(toolbar).not.toBeInTheDocument();
});

test("no toolbar over white space alone", async () => {
  await openText("a|  |b");
  await openText("a |b|");
  // Seeing the toolbar in between makes the last check mean something: it has to go away, not
  // merely be late.
  await expect.element(toolbar).toBeVisible();
  await openText("a|  |b");
  await expect.element(toolbar).not.toBeInTheDocument();
});

test("a link is asked for in a dialog, and lands at its words although the text changed", async () => {
  await openText("see |this| now");
  await toolbar.getByRole("button", { name: "Link", exact: true }).click();
  await page.getByRole("textbox", { name: "Link address" }).fill("javascript:alert(1)");
  await press("{Enter}");
  await expect.element(page.getByRole("alert")).toBeVisible();
  // Leaving the dialog brings back the selection, which the second attempt then builds on.
  await press("{Escape}");
  await expect.poll(markedText).toBe("see |this| now");

  await toolbar.getByRole("button", { name: "Link", exact: true }).click();
  // The text grows in front of the word while the dialog is open, so the offsets of the request no
  // longer fit.
  changeElsewhere("Please see this now");
  await page.getByRole("textbox", { name: "Link address" }).fill("example.com");
  await press("{Enter}");
  await expect.poll(markedText).toBe("Please see [this](https://example.com/)| now");
});

test("the toolbar goes along when something beside the page comes or goes", async () => {
  // The toolbar begins at most 440px before the window's far edge, yet at least 8px in. At a width
  // of 414 it would stay at 8px wherever the text went; at 1000 it can move as far as 560px.
  await page.viewport(1000, 800);
  await openText("some |words| here");
  await expect.element(toolbar).toBeVisible();
  const left = () => toolbar.element().getBoundingClientRect().left;
  const before = left();
  // Padding moves the text without a scroll or a new selection, so only the watch over the sizes
  // around it can notice.
  document.body.style.paddingInlineStart = "40px";
  await expect.poll(left).toBeGreaterThan(before);
  document.body.style.paddingInlineStart = "";
  await page.viewport(414, 896);
});

test("comments are asked for by an event", async () => {
  const onComments = vi.fn();
  window.addEventListener("norvi:open-comments", onComments, { once: true });
  await openText("|some| words");
  await toolbar.getByRole("button", { name: "Comments" }).click();
  expect(onComments).toHaveBeenCalledOnce();
  expect(contents()).toEqual(["some words"]);
});
