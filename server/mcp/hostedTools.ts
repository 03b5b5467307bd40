import { basicMcpTools } from "../../src/ai/mcp/basicMcpTools.ts";
import { createBasicTools, type ToolHost } from "../../src/ai/mcp/basicTools.ts";
import type { ToolAnswer } from "../../src/ai/mcp/mcpTool.ts";
import { readInSteps } from "../../src/ai/mcp/readNotes.ts";
import { isFoundRow, searchInSteps } from "../../src/ai/mcp/searchPages.ts";
import { readId, refusals, textArgument } from "../../src/ai/mcp/toolCalls.ts";
import { findArgumentFault } from "../../src/ai/tools/findArgumentFault.ts";
import { BuildError, McpToolError, NothingThere, type ToolArguments } from "../../src/ai/tools/tool.ts";
import { apiErrors } from "../../src/api/contract/errors.ts";
import type { TeamRecord } from "../../src/api/contract/records.ts";
import { Refusal } from "../../src/model/changeGate.ts";
import type { Workspace } from "../../src/model/records.ts";
import type { AppAccess } from "../connectedApps/appAccess.ts";
import {
  changeAsApp,
  changeWorkspace,
  type NotesSource,
  readableSource,
} from "../documents/changeWorkspace.ts";
import { pageAddress } from "../documents/pageAddress.ts";
import { asWorkspace } from "../documents/readWorkspace.ts";
import { sealedSource, WrongNotesKey } from "../documents/sealedSource.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { inTurns } from "../frame/turns.ts";
import { teamPeople } from "../teams/teamPeople.ts";

const mostResults = 20;
const noWorkspace = "No workspace with that id. Call list_workspaces to see them.";

/** Where a call says what it is about, unless that is its `id`. */
const placeArguments: Readonly<Record<string, string>> = { add_rows: "databaseId", create_page: "parentId" };

/** The workspace that an id names before its last part, or in the query of a web address; empty without. */
function workspaceIn(id: string): string {
  const [, asked] = /[?&]ws=([\w-]+)/.exec(id) ?? [];
  return (
    asked ??
    id
      .replace(/[?#].*$/s, "")
      .split("/")
      .filter(Boolean)
      .at(-2) ??
    ""
  );
}

/** The tools that apps outside call, over all workspaces that they reach. */
export class HostedTools {
  /** What the app may do now; asked again before anything is answered or stored. Throws when that is nothing. */
  readonly #access: () => AppAccess;
  #calls = 0;

  constructor(
    readonly server: ServerContext,
    access: () => AppAccess,
    readonly isGone: () => boolean,
  ) {
    this.#access = access;
  }

  async call(name: string, args: ToolArguments): Promise<ToolAnswer> {
    const tool = basicMcpTools.find((one) => one.name === name);
    if (!tool) throw new McpToolError(`Unknown tool ${name}`);
    const fault = findArgumentFault({ name, parameters: tool.inputSchema }, args);
    if (fault) throw new McpToolError(fault);
    try {
      // One request can hold many calls, and counted for the first of them.
      if (this.#calls++ > 0) this.server.throttles.take("callsByApp", this.#access().key);
      if (name === "list_workspaces") return this.#listWorkspaces();
      if (name === "search") return await this.#search(args);
      return await this.#callIn(this.#teamsFor(name, args), name, args);
    } catch (error) {
      throw asToolError(error);
    }
  }

  #listWorkspaces(): ToolAnswer {
    const workspaces = this.#access().teams.map(({ id, name, kind, canWrite }) => ({
      id,
      name,
      kind,
      canWrite,
    }));
    return { workspaces };
  }

  async #search(args: ToolArguments): Promise<ToolAnswer> {
    const wanted = textArgument(args, "workspaceId");
    const found = [];
    for (const team of wanted ? this.#teamsNamed(wanted) : this.#access().teams) {
      const workspace = asWorkspace(team, await (await this.#source(team)).read());
      for (const notes of await inTurns(searchInSteps(workspace, textArgument(args, "query")), this.isGone))
        found.push({ team, notes });
    }
    const reached = new Set(this.#access().teams.map(({ id }) => id));
    const results = found.filter(({ team }) => reached.has(team.id));
    results.sort(
      ({ notes: one }, { notes: other }) =>
        Number(isFoundRow(one)) - Number(isFoundRow(other)) || other.updatedAt - one.updatedAt,
    );
    return {
      results: results.slice(0, mostResults).map(({ team, notes }) => ({
        id: `${team.id}/${notes.id}`,
        title: notes.title || "Untitled",
        url: pageAddress(this.server, team.id, notes.page.id),
        workspace: team.name,
      })),
    };
  }

  #teamsNamed(id: string): TeamRecord[] {
    const team = this.#access().teams.find((one) => one.id === id);
    if (!team) throw new McpToolError(noWorkspace);
    return [team];
  }

  /** Where what the call names can be: without a workspace in its id, anywhere. */
  #teamsFor(name: string, args: ToolArguments): readonly TeamRecord[] {
    const id = textArgument(args, placeArguments[name] ?? "id");
    const wanted = textArgument(args, "workspaceId") || workspaceIn(id);
    // A new page can be anywhere, too: there the app has to choose.
    return wanted || name === "create_page" ? this.#teamsNamed(wanted) : this.#access().teams;
  }

  /** Tries one workspace after the other; without success the refusal that tells most is the answer. */
  async #callIn(teams: readonly TeamRecord[], name: string, args: ToolArguments): Promise<ToolAnswer> {
    let refusal: McpToolError = new NothingThere(noWorkspace);
    for (const team of teams) {
      try {
        return name === "fetch" ? await this.#read(team, args) : await this.#callInOne(team, name, args);
      } catch (error) {
        if (!(error instanceof McpToolError)) throw error;
        if (tellingOf(error) >= tellingOf(refusal)) refusal = error;
      }
    }
    throw refusal;
  }

  /** Pages can be long: they are only printed where there is room for them, and while somebody waits. */
  async #read(team: TeamRecord, args: ToolArguments): Promise<ToolAnswer> {
    const { server, isGone } = this;
    const workspace = asWorkspace(team, await (await this.#source(team)).read());
    const room = server.memory.open(() => this.#access().user.id);
    try {
      const steps = readInSteps(
        workspace,
        textArgument(args, "id"),
        (pageId) => pageAddress(server, team.id, pageId),
        // The answer holds it twice.
        (bytes) => room.take(2 * bytes),
      );
      const notes = await inTurns(steps, isGone);
      this.#present(team);
      return withWorkspace(team.id, notes);
    } finally {
      room.end();
    }
  }

  async #callInOne(team: TeamRecord, name: string, args: ToolArguments): Promise<ToolAnswer> {
    const { server } = this;
    const by = { userId: this.#access().user.id, now: server.clock.now() };
    const context = { people: teamPeople(server, team.id), by };
    const run = (workspace: Workspace): readonly [Workspace, ToolAnswer] => {
      let current = workspace;
      const host: ToolHost = {
        get workspace() {
          return current;
        },
        readOnly: !team.canWrite,
        context,
        update(change) {
          const changed = changeAsApp(current, change);
          if (changed instanceof Refusal) return changed;
          current = changed[0];
          return changed[1];
        },
        addressOf: (pageId) => pageAddress(server, team.id, pageId),
      };
      const answer = createBasicTools(host)(name, args);
      return [current, withWorkspace(team.id, answer)];
    };
    const answer = await changeWorkspace(server, await this.#source(team), run, {
      userId: by.userId,
      checkAgain: () => {
        if (!this.#present(team).canWrite) throw new ApiError("view_only");
      },
    });
    this.#present(team);
    return answer;
  }

  #source(team: TeamRecord): NotesSource | Promise<NotesSource> {
    const { notesKey } = this.#access();
    return team.encrypted && notesKey !== null
      ? sealedSource(this.server, team, notesKey, this.isGone)
      : readableSource(this.server, team);
  }

  /** The workspace as it is now: the person may have left it since the request began, or may only look by now. */
  #present({ id }: TeamRecord): TeamRecord {
    const team = this.#access().teams.find((one) => one.id === id);
    if (!team) throw new ApiError("no_team");
    return team;
  }
}

/** How much a refusal tells of what the call names. Where one may only look, nothing was looked for. */
function tellingOf(refusal: McpToolError): number {
  if (refusal instanceof NothingThere) return 0;
  return refusal.message === refusals.readOnly ? 1 : 2;
}

/** What in the answers of tools names pages, databases and rows. */
const idFields: readonly string[] = ["id", "databaseId", "parentId", "subpages", "rowOf", "onPage"];

/** Apps hand ids back in other calls: those that go out name their workspace. */
function withWorkspace(teamId: string, answer: ToolAnswer): ToolAnswer {
  const full = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(full);
    return typeof value === "string" ? `${teamId}/${readId(value)}` : value;
  };
  const named = Object.entries(answer).map(([name, value]) => {
    if (name === "metadata") return [name, withWorkspace(teamId, value)];
    return [name, idFields.includes(name) ? full(value) : value];
  });
  return Object.fromEntries(named);
}

/** What the server itself has against a call is told to the app like any other refusal. */
function asToolError(error: unknown): unknown {
  if (error instanceof BuildError) return new McpToolError(error.message);
  if (error instanceof WrongNotesKey)
    return new McpToolError("These notes have a new key. Connect this app again to let it read them.");
  const isRefusal = error instanceof ApiError && error.code !== "server_error" && error.code !== "signed_out";
  return isRefusal ? new McpToolError(apiErrors[error.code][1]) : error;
}
