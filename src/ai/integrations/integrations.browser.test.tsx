/*
 * Drives the integrations pane in a real browser against a fake API client and checks which
 * changes it asks the server for. The client records each changing request with its body, in
 * order, and can be told to refuse some of them. Loading the list is not recorded and returns the
 * same list each time, so the tests judge saving by the requests and not by new entries on the
 * page.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type { Integration, IntegrationList } from "../../api/contract/integrations.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { TestAccount } from "../../cloud/accountFixture.tsx";
import { IntegrationsPane } from "./IntegrationsPane.tsx";

let root: Root | undefined;
// The root may be undefined when a test fails before show, hence the optional call.
afterEach(() => {
  root?.unmount();
  document.body.replaceChildren();
});

/**
 * Has a webhook, a secret and the right to be managed, so that every optional part of an item and
 * of the form is drawn.
 */
const known: Integration = {
  id: "int_1",
  name: "Monthly report",
  canWrite: false,
  pageIds: ["home"],
  webhookUrl: "https://hooks.test/a",
  webhookStatus: "Last event delivered",
  webhookSecret: "shh",
  canManage: true,
};
/**
 * Garden lies below Home, so connecting Home must reach it as well.
 */
const listed: IntegrationList = {
  encrypted: false,
  canCreate: true,
  integrations: [known],
  pages: [
    { id: "home", parentId: null, title: "Home", icon: "🏡" },
    { id: "garden", parentId: "home", title: "Garden", icon: "" },
  ],
};

/** Shows the pane before a server that answers like the real one, and notes what it is asked to change. */
function show(list: IntegrationList = listed, fail: (request: string) => boolean = () => false) {
  const asked: [request: string, body?: unknown][] = [];
  const answer = (method: string) => async (path: string, body?: unknown) => {
    // The shared part of the address is cut away: creating is noted as "POST", and a change to one
    // integration as "PATCH /int_2".
    const request = `${method} ${path.replace("/api/teams/team_1/integrations", "")}`.trim();
    // Noted before it can fail, so refused requests are in the list too.
    asked.push(body === undefined ? [request] : [request, body]);
    if (fail(request)) throw new ApiError(400, "Use a public https address.", "bad_webhook");
    // A created integration gets an id other than that of the known one, so a later PATCH shows
    // which of the two it went to.
    return method === "POST" ? { key: "ruvel_new", integration: { ...known, id: "int_2" } } : {};
  };
  const api = {
    get: async () => list,
    post: answer("POST"),
    patch: answer("PATCH"),
    del: answer("DELETE"),
  } as unknown as Partial<ApiClient>;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={api}>
      <IntegrationsPane team={{ id: "team_1" } as TeamRecord} />
    </TestAccount>,
  );
  return asked;
}

const button = (name: string) => screen.getByRole("button", { name, exact: true });

test("a new integration whose webhook is refused stays the same one at the next try", async () => {
  // Read anew at every request, so setting it to false lets the next try through.
  let isRefused = true;
  const asked = show(listed, (request) => isRefused && request === "PATCH /int_2");
  await button("New integration").click();
  await expect.element(button("Create and show key")).toBeDisabled();
  await screen.getByRole("textbox", { name: "Name" }).fill("n8n");
  await screen.getByRole("checkbox", { name: "Home" }).click();
  // Garden was not pressed: it is ticked and disabled because Home above it is chosen.
  await expect.element(screen.getByRole("checkbox", { name: "Garden" })).toBeChecked();
  await expect.element(screen.getByRole("checkbox", { name: "Garden" })).toBeDisabled();
  await screen.getByLabelText("Webhook address (optional)").fill(" https://x.test/ ");
  await button("Create and show key").click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Use a public https address.");
  // The key has to be on screen even though the webhook request after it failed.
  await expect.element(screen.getByLabelText("Key", { exact: true })).toHaveValue("ruvel_new");
  isRefused = false;
  // The button now reads Save, since the form received the id of the integration already made.
  await button("Save").click();
  await expect.element(button("New integration")).toBeVisible();
  const body = { name: "n8n", canWrite: false, pageIds: ["home"] };
  // There is a single POST. The second try sends name, rights, pages and address together to
  // int_2.
  expect(asked).toEqual([
    ["POST", body],
    ["PATCH /int_2", { webhookUrl: "https://x.test/" }],
    ["PATCH /int_2", { ...body, webhookUrl: "https://x.test/" }],
  ]);
  await expect.element(screen.getByLabelText("Key", { exact: true })).toHaveValue("ruvel_new");
});

test("an emptied webhook address is removed, and keys end only after a question", async () => {
  const asked = show();
  await expect.element(screen.getByText("Last event delivered")).toBeVisible();
  await button("Edit").click();
  await expect.element(screen.getByLabelText("Signing secret")).toHaveValue("shh");
  await screen.getByLabelText("Webhook address (optional)").fill("");
  await button("Save").click();
  await button("Delete").click();
  // Delete has been pressed by now but has only opened the question, so the saved edit is still
  // the only request. The emptied address was sent as null.
  expect(asked).toEqual([
    ["PATCH /int_1", { name: "Monthly report", canWrite: false, pageIds: ["home"], webhookUrl: null }],
  ]);
  // Looked up inside the dialog, because the item behind it has a Delete button of its own.
  await screen.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect.poll(() => asked.at(-1)).toEqual(["DELETE /int_1"]);
});

test("an encrypted workspace has nothing to connect", async () => {
  show({ encrypted: true, canCreate: false, integrations: [], pages: [] });
  await expect.element(screen.getByText(/end-to-end encrypted/)).toBeVisible();
  // The pre would be the request table, so this also shows that the API reference is left out.
  expect(document.querySelector("button, pre, form")).toBeNull();
});
