/*
 * Shows programmers how to call the public API and what webhooks send. The request table is built
 * once, when the module loads, from the keys and remarks of publicRequests, so a request added
 * there appears here without a change. The address field shows the configured server, or the
 * origin of the page when there is none, followed by the API path.
 */
import { useId } from "react";
import { publicRequests } from "../../api/contract/publicApi.ts";
import { serverBaseUrl } from "../../platform/serverAddress.ts";

const endpoints = Object.entries(publicRequests).map(([request, remark]) => {
  // Each key holds a method and a path parted by one space: "GET /me" would give "GET" and "/me".
  // Whatever follows a second space would be dropped.
  const [method = "", path = ""] = request.split(" ");
  return { method, path, remark };
});
const widest = (part: "method" | "path") => Math.max(...endpoints.map((endpoint) => endpoint[part].length));

/**
 * Columns line up only in a monospaced font. Each is padded past its longest entry, by one space
 * after the method and two after the path, so even the longest entry keeps a gap before the next
 * column.
 */
const apiRequests = [
  "Authorization: Bearer ruvel_…",
  "",
  ...endpoints.map(
    ({ method, path, remark }) =>
      `${method.padEnd(widest("method") + 1)}${path.padEnd(widest("path") + 2)}${remark}`,
  ),
].join("\n");

/** How programs use a key. */
export function ApiReference() {
  const addressId = useId();
  return (
    <>
      <div className="settings-block">
        <h3>Calling the API</h3>
        <p className="form-note">
          Send the key in the Authorization header of every request. In n8n, install the n8n-nodes-ruvelnote
          community node, or use an HTTP Request node with Header Auth.
        </p>
        <div className="field">
          <label className="field-label" htmlFor={addressId}>
            API address
          </label>
          <input
            id={addressId}
            className="text-field api-address"
            dir="ltr"
            readOnly
            value={`${serverBaseUrl() || window.location.origin}/api/v1`}
            onFocus={(event) => event.target.select()}
          />
        </div>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: wider than the pane, it is scrolled with the arrow keys */}
        <pre className="connect-snippet" dir="ltr" translate="no" tabIndex={0}>
          {apiRequests}
        </pre>
      </div>
      <div className="settings-block">
        <h3>Webhooks</h3>
        <p className="form-note">
          Give an integration a webhook address and Ruvel sends it an event when a page or row it reaches is
          created, changed or deleted: page.created, page.updated, page.deleted, row.created, row.updated and
          row.deleted. Quick edits arrive as one event a few seconds later, and changes the integration makes
          itself are not sent back to it. Each event is signed with the integration's secret.
        </p>
      </div>
    </>
  );
}
