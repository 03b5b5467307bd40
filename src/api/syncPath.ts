import { apiPath } from "./apiClient.ts";
import type { Id } from "./contract/records.ts";
import { spokenForm } from "./contract/spokenForm.ts";

/** Where the documents of a workspace are fetched and sent. The server refuses whoever speaks an older form. */
export function syncPath(teamId: Id, options = ""): string {
  return `${apiPath`/api/teams/${teamId}/sync`}?form=${spokenForm}${options}`;
}
