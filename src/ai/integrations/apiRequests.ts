/**
 * Lays out the public API requests as one block of plain text, under the authorization header they
 * need. Each entry is a method, a path and a remark, and the first two are padded into columns.
 */
const endpoints = [
  ["GET", "/me", "what the key reaches"],
  ["GET", "/search?query=…", "pages"],
  ["GET", "/pages/{id}", "a page as Markdown"],
  ["POST", "/pages", "{ parentId, title, markdown }"],
  ["POST", "/pages/{id}/append", "{ markdown }"],
  ["GET", "/databases", "databases and their properties"],
  ["GET", "/databases/{id}/rows", "rows, ?limit=…&cursor=…"],
  [
    "POST",
    "/databases/{id}/query",
    "{ filter: [{ property, equals }], sort: [{ property, direction }], limit, cursor }",
  ],
  ["POST", "/databases/{id}/rows", '{ rows: [{ "Name": "…" }] }'],
  ["PATCH", "/databases/{id}/rows", "{ rows: [{ id, properties: { … } }] }"],
  ["POST", "/databases/{id}/rows/delete", "{ ids: [ … ] }"],
] as const;

/**
 * The longest method, "PATCH", has 5 characters, so methods take 6 and "GET" is followed by three
 * spaces. The longest path has 27, so paths take 29.
 */
const widest = (column: 0 | 1) => Math.max(...endpoints.map((endpoint) => endpoint[column].length));

/** All requests of the public API, as programmers read them. */
export const apiRequests = [
  "Authorization: Bearer ruvel_…",
  "",
  ...endpoints.map(
    ([method, path, remark]) => `${method.padEnd(widest(0) + 1)}${path.padEnd(widest(1) + 2)}${remark}`,
  ),
].join("\n");
