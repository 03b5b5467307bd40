/*
 * Answers tool requests of AI apps over plain POST, either with a bearer token or with a secret in
 * the path. Access is settled first, then the body is read and handed to the protocol code, which
 * calls the tools and yields answer texts. These are gathered and sent as one response.
 */
import { basicMcpTools } from "../../src/ai/mcp/basicMcpTools.ts";
import { answerMcpRequest } from "../../src/ai/mcp/handleMcpRequest.ts";
import { requireApp } from "../connectedApps/appAccess.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, Room } from "../frame/context.ts";
import { answerText, checkAgain, holdMemory, isGone, readText } from "../frame/requests.ts";
import { nextTurn } from "../frame/turns.ts";
import { HostedTools } from "./hostedTools.ts";

const instructions =
  "Notes in Ruvel. list_workspaces names the workspaces; search finds pages, and fetch reads them; create_page and append_to_page write Markdown; add_rows adds database rows.";

/** The notes for AI apps that speak the Model Context Protocol: one request, one answer, no session. */
export const mcpRoom: Room = {
  addRoutes(app, server) {
    const answer = async (request: Request) => {
      const access = requireApp(server, request);
      const body = await readText(request);
      // Reading the body takes time, in which access may have been withdrawn, so it is checked
      // again before any tool runs.
      checkAgain(request);
      const tools = new HostedTools(server, access, isGone(request));
      // False tells the protocol code that there is no memory left for this text; errors of other
      // kinds are passed on.
      const hold = async (text: string) => {
        // A list of long answers would keep everybody else waiting.
        await nextTurn();
        if (isGone(request)()) throw new ApiError("slow_down");
        try {
          holdMemory(request, Buffer.byteLength(text));
          return true;
        } catch (error) {
          if (error instanceof ApiError) return false;
          throw error;
        }
      };
      const answers = answerMcpRequest(body, {
        instructions,
        tools: basicMcpTools,
        call: (name, args) => tools.call(name, args),
        webAddress: server.settings.publicUrl,
        hold,
        report: (_name, error) => server.log.failure("a tool for apps", error),
      });
      const pieces: Buffer[] = [];
      for await (const text of answers) pieces.push(Buffer.from(text));
      // Notifications get no answer, so a request made of them alone ends with 202 and an empty
      // body.
      if (pieces.length === 0) return request.body(null, 202);
      return answerText(request, pieces, { isHeld: true });
    };
    for (const path of ["/api/mcp", "/api/mcp/:secret"]) {
      app.post(path, answer);
      // There is no stream to open and no session to end.
      app.on(["GET", "DELETE"], path, (request) => request.body(null, 405, { Allow: "POST" }));
    }
  },
};
