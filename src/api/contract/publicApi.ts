/** The requests of the public API, as programmers read them. The server has an answer for each, and for no other. */
export const publicRequests = {
  "GET /me": "what the key reaches",
  "GET /search?query=…": "pages",
  "GET /pages/{id}": "a page as Markdown",
  "POST /pages": "{ parentId, title, markdown }",
  "POST /pages/{id}/append": "{ markdown }",
  "GET /databases": "databases and their properties",
  "GET /databases/{id}/rows": "rows, ?limit=…&cursor=…",
  "POST /databases/{id}/query":
    "{ filter: [{ property, equals }], sort: [{ property, direction }], limit, cursor }",
  "POST /databases/{id}/rows": '{ rows: [{ "Name": "…" }] }',
  "PATCH /databases/{id}/rows": "{ rows: [{ id, properties: { … } }] }",
  "POST /databases/{id}/rows/delete": "{ ids: [ … ] }",
} as const;

export type PublicRequest = keyof typeof publicRequests;
