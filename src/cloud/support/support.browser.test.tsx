/*
 * Runs the support dialogs in a real browser against a fake API, from what a person types to the
 * request that leaves and what is shown afterwards. The tests share one React root and two mocks,
 * which are unmounted and cleared after each test. The last cases check the scaling of pictures by
 * reading the finished JPEG back.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ApiError } from "../../api/apiError.ts";
import { TestAccount } from "../accountFixture.tsx";
import { SupportDialog, type SupportDialogProps } from "./SupportDialog.tsx";
import { SupportTicketsDialog } from "./SupportTicketsDialog.tsx";
import { screenshotFromFile } from "./screenshots.ts";

/**
 * Kept outside the tests so that the clean-up can unmount whatever the last one drew, even when it
 * failed halfway.
 */
let root: Root | undefined;
const [onClose, notify] = [vi.fn(), vi.fn()];
afterEach(() => {
  root?.unmount();
  // The tests wait for exactly one call of onClose, so calls left over from an earlier test would
  // break the count.
  vi.clearAllMocks();
});

/**
 * The given props come after the defaults and win over them. Without any, the dialog opens as
 * "support", which starts with the chat.
 */
function open(post: (path: string, body?: unknown) => Promise<unknown>, props: Partial<SupportDialogProps>) {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{ post }} notify={notify}>
      <SupportDialog kind="support" onClose={onClose} {...props} />
    </TestAccount>,
  );
}

/**
 * Nothing is drawn on the canvas, so the picture is fully transparent. The check for a white
 * background depends on that.
 */
async function picture(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d");
  return canvas.convertToBlob();
}

test("a bug report needs the person's word, and so does the picture in it", async () => {
  const post = vi.fn(async (_path: string, _body?: unknown) => ({ ticket: { id: "12" } }));
  // A picture is handed in but never switched on, which is why the body below must have none.
  open(post, { kind: "bug", screenshot: "data:image/jpeg;base64,AAAA" });
  const send = page.getByRole("button", { name: "Send" });
  await userEvent.fill(page.getByLabelText("What happened, and what did you expect?"), "A row is gone");
  // The message is filled in by now, so the missing agreement is all that still holds the button
  // back.
  await expect.element(send).toBeDisabled();
  await userEvent.click(page.getByLabelText(/^Send this report/));
  await userEvent.click(send);
  // Sending is asynchronous and the dialog closes after the answer, so this wait also makes sure
  // that the post has happened.
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  const [path, body] = post.mock.calls[0] ?? [];
  expect(path).toBe("/api/support");
  expect(body).toMatchObject({ kind: "bug", subject: "", teamId: "team_1", screenshot: undefined });
  // The steps were left blank, so the diagnostics follow the message directly. They say "Browser"
  // because neither shell is present here.
  expect((body as { message: string }).message).toMatch(/^A row is gone\n\n---\nRuvel [\d.]+, Browser\n/);
  expect(notify).toHaveBeenCalledWith(
    "Sent. Your ticket number is #12. We will answer by email at ann@example.com.",
  );
});

test("where the chat is off, the question goes on in the form", async () => {
  // The error code makes the chat give way to the form, and the question typed there arrives as
  // its draft.
  open(() => Promise.reject(new ApiError(400, "off", "support_chat_off")), {});
  await userEvent.fill(page.getByLabelText("Ask a question"), "How do I share?");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByLabelText("Message")).toHaveValue("How do I share?");
});

test("a chat that fails is handed to a person in full", async () => {
  // One mock plays both endpoints: the chat fails, and any other path answers with a ticket.
  const post = vi.fn(async (path: string, _body?: unknown) => {
    if (path.endsWith("chat")) throw new Error("broken");
    return { ticket: { id: "3" } };
  });
  open(post, {});
  await userEvent.fill(page.getByLabelText("Ask a question"), "Where is my page?");
  await userEvent.click(page.getByRole("button", { name: "Send" }));
  await expect.element(page.getByRole("alert")).toHaveTextContent("Could not reach the support assistant");
  await userEvent.click(page.getByRole("button", { name: "Talk to a person" }).first());
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  // The last call is the one that made the ticket. The chat never got an id from the server, so
  // the conversation is written out. Nothing was left in the input, so the text begins with the
  // heading.
  expect(post.mock.lastCall?.[1]).toMatchObject({
    subject: "Where is my page?",
    message: "Conversation with the support assistant:\n\nCustomer:\nWhere is my page?",
  });
});

test("a ticket shows its exchange and takes a reply", async () => {
  const messages = [{ id: "1", author: "customer", body: "A row is gone", createdAt: 1 }];
  // Built anew for each request with a copy of the messages, so a reload returns fresh data, as a
  // server would, and includes the reply pushed below.
  const ticket = () => ({ id: "12", subject: "", status: "solved", createdAt: 1, messages: [...messages] });
  // Serves both requests: a path that ends in the id gets the ticket, any other the list.
  const get = async (path: string) => (path.endsWith("/12") ? { ticket: ticket() } : { tickets: [ticket()] });
  const post = async (path: string, body?: unknown) => {
    expect(path).toBe("/api/support/tickets/12/reply");
    const { message } = body as { message: string };
    messages.push({ id: "2", author: "customer", body: message, createdAt: 2 });
  };
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{ get, post }}>
      <SupportTicketsDialog onClose={onClose} />
    </TestAccount>,
  );
  // The button's name joins number, subject and status. The empty subject shows as "No subject".
  await userEvent.click(page.getByRole("button", { name: "#12 No subject Solved" }));
  const reply = page.getByPlaceholder("Still need help? Write here to reopen this ticket");
  await userEvent.fill(reply, "It is gone again");
  await userEvent.click(page.getByRole("button", { name: "Send" }));
  await expect.element(page.getByText("It is gone again")).toBeVisible();
  // The fake ticket stays "solved", so the box still has the placeholder by which it is found
  // here.
  await expect.element(reply).toHaveValue("");
});

// The width limit is 1600. At 5000 by 1000 the scale is 0.32, which gives 1600 by 320. A width of
// 1200 is below the limit, and the picture is not enlarged.
test.each([
  [5000, 1000, 1600, 320],
  [1200, 30, 1200, 30],
])(
  "a picture %i pixels wide and %i high is sent %i by %i, on white",
  async (width, height, newWidth, newHeight) => {
    const address = await screenshotFromFile(await picture(width, height));
    expect(address).toMatch(/^data:image\/jpeg;/);
    const bitmap = await createImageBitmap(await (await fetch(address)).blob());
    expect([bitmap.width, bitmap.height]).toEqual([newWidth, newHeight]);
    // A canvas of one pixel catches just the top left corner of the picture.
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    context?.drawImage(bitmap, 0, 0);
    // The source was transparent, so opaque white proves that the background was filled before the
    // picture was drawn.
    expect([...(context?.getImageData(0, 0, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255]);
  },
);
