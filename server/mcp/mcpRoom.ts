import { basicMcpTools } from "../../src/ai/mcp/basicMcpTools.ts";
import { handleMcpRequest } from "../../src/ai/mcp/handleMcpRequest.ts";
import { requireApp } from "../connectedApps/appAccess.ts";
import type { Request, Room } from "../frame/context.ts";
import { checkAgain, readText } from "../frame/requests.ts";
import { HostedTools } from "./hostedTools.ts";

const instructions =
  "Notes in Ruvel. list_workspaces names the workspaces; search finds pages, and fetch reads them; create_page and append_to_page write Markdown; add_rows adds database rows.";

/** The notes for AI apps that speak the Model Context Protocol: one request, one answer, no session. */
export const mcpRoom: Room = {
  addRoutes(app, server) {
    const answer = async (request: Request) => {
      const access = requireApp(server, request);
      const body = await readText(request);
      checkAgain(request);
      const tools = new HostedTools(server, access, () => request.env.outgoing.destroyed);
      const text = await handleMcpRequest(body, {
        instructions,
        tools: basicMcpTools,
        call: (name, args) => tools.call(name, args),
        webAddress: server.settings.publicUrl,
        report: (_name, error) => server.log.failure("a tool for apps", error),
      });
      if (!text) return request.body(null, 202);
      return request.body(text, 200, { "Content-Type": "application/json" });
    };
    for (const path of ["/api/mcp", "/api/mcp/:secret"]) {
      app.post(path, answer);
      // There is no stream to open and no session to end.
      app.on(["GET", "DELETE"], path, (request) => request.body(null, 405, { Allow: "POST" }));
    }
  },
};
