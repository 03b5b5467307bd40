/*
 * Carries out one tool call of the model and turns whatever comes of it into a tool result. The
 * arguments are checked first; then the call goes to the undo, to a change of the workspace, or to
 * `runReadingTool`. A change is planned on a snapshot, shown to the person, worked out again if
 * covers were downloaded, and merged into the newest workspace by `host.update`. The steps report
 * trouble by throwing, and `runAgentTool` makes an error result of it, except when the run itself
 * was stopped.
 */
import { Refusal } from "../../../model/changeGate.ts";
import type { Workspace } from "../../../model/records.ts";
import { agentTools } from "../../tools/agentTools.ts";
import { bringIntoNewest } from "../../tools/bringIntoNewest.ts";
import { findArgumentFault } from "../../tools/findArgumentFault.ts";
import { previewChanges } from "../../tools/preview/previewChanges.ts";
import { BuildError, type ToolOutcome } from "../../tools/tool.ts";
import type { AgentRunCallbacks, AgentToolHost } from "../agentHost.ts";
import type { ToolCall, ToolResult } from "../agentRecords.ts";
import { unreadableArguments } from "../models/replyParts.ts";
import { stopped, unlessStopped } from "../models/stopped.ts";
import { choiceNames } from "./choiceNames.ts";
import { downloadCovers, storeCovers, withoutDownloads } from "./covers.ts";
import { runReadingTool } from "./readingTools.ts";
import { changeOf, type ToolChange, workOut } from "./writeTools.ts";

type Asks = Pick<AgentRunCallbacks, "confirm" | "onBuilt">;

/** What declined calls are answered begins so: that is no failure of the model. */
export const cancelledByPerson = "The person cancelled";

function checkArguments({ name, args }: ToolCall): void {
  // Looked for first, so that the model hears of its broken JSON and not of a fault found in
  // arguments that could not be read.
  if (unreadableArguments in args)
    throw new Error(`The arguments of ${name} are not valid JSON. Send the whole call again.`);
  // A name without a definition passes, as there is nothing to check its arguments against.
  const definition = agentTools.find((tool) => tool.name === name);
  const fault = definition && findArgumentFault(definition, args);
  if (fault) throw new Error(fault);
}

async function undoLastChange({ undo }: AgentToolHost, { confirm }: Asks): Promise<object> {
  if (!undo) throw new Error("Undo isn't available here.");
  const isWanted = await confirm({
    tool: "undo_last_change",
    title: "Undo the last change",
    summary: ["Puts the workspace back as it was before my last change."],
  });
  if (!isWanted) throw new Error(`${cancelledByPerson} the undo.`);
  // `undo` answers with a text when it could not be done; anything falsy counts as success.
  const problem = undo();
  if (problem) throw new Error(problem);
  return { ok: true };
}

/** Works the change out with its pictures, which come only now that the person agreed. */
async function withCovers(
  call: ToolCall,
  { plan, links, before }: { plan: ToolOutcome; links: readonly string[]; before: Workspace },
  { fetchImage, context }: AgentToolHost,
): Promise<{ outcome: ToolOutcome; downloaded: ToolCall; missed: string[] }> {
  // With nothing to download the plan is already the final outcome, so it isn't worked out a
  // second time.
  if (!fetchImage || links.length === 0) return { outcome: plan, downloaded: call, missed: [] };
  const { downloaded, missed } = await downloadCovers(call, links, fetchImage);
  try {
    // The plan lacks the downloaded covers, so the change is worked out anew from the same
    // snapshot. The page id and summary that get reported are those of this second outcome.
    return { outcome: workOut(downloaded, before, context()), downloaded, missed };
  } catch (error) {
    // Without its cover nothing may be left of the change.
    throw missed.length > 0 ? new BuildError(missed.join("\n")) : error;
  }
}

/** The change is worked out, shown, and brought into the newest notes: what anybody wrote meanwhile stays. */
async function changeNotes(
  call: ToolCall,
  { card }: ToolChange,
  host: AgentToolHost,
  { confirm, onBuilt }: Asks,
  signal: AbortSignal,
): Promise<object> {
  // Comes before the card, so nobody is asked to allow what can't be done.
  if (host.readOnly)
    throw new Error("This workspace is read-only for this person, so nothing can be changed.");
  const { planned, links } = withoutDownloads(call, host.fetchImage);
  // This snapshot is the base of everything below: the plan, the preview, the covers and the
  // merge. It has to stay the same one, since the workspace may move on while the person decides.
  const before = host.workspace();
  // A call that can't be worked out throws here, so the model gets the reason and the person sees
  // no card.
  const plan = workOut(planned, before, host.context());
  // Nobody has to allow what changes nothing.
  if (plan.workspace === before && links.length === 0)
    return { ok: true, pageId: plan.pageId, made: plan.summary };
  const isWanted = await confirm({
    tool: call.name,
    title: card(String(call.args.title ?? "")),
    summary: [...plan.summary, ...links.map((link) => `Download a cover from ${link}`)],
    changes: previewChanges(before, plan.workspace, choiceNames()),
  });
  if (!isWanted)
    throw new Error(
      `${cancelledByPerson} this change. Nothing was made. Ask what they would like different.`,
    );
  const made = withCovers(call, { plan, links, before }, host);
  const { outcome, downloaded, missed } = await unlessStopped(made, signal);
  const { workspace, pageId, summary, databaseIds } = outcome;
  const after = host.storeImage
    ? await unlessStopped(storeCovers(downloaded, before, workspace, host.storeImage), signal)
    : workspace;
  // Nothing is awaited between this check and `host.update`, so a stop can't slip in between: a
  // stopped run changes nothing.
  if (signal.aborted) throw stopped();
  // Both `before` and `after` are handed over, as only the two together tell what this call
  // changed; `after` alone would overwrite later edits.
  const result = host.update((newest) => bringIntoNewest({ before, after }, newest));
  // A refusal comes back as a value. Without this check it would be reported as a success.
  if (result instanceof Refusal) throw new Error(result.message);
  onBuilt(pageId);
  return {
    ok: true,
    pageId,
    made: [...summary, ...result],
    ...(missed.length > 0 && {
      coversMissed: [
        ...missed,
        "Everything else was made. Try another link for these, such as the title's Wikipedia article.",
      ],
    }),
    ...(databaseIds && { databaseIds }),
  };
}

async function answerCall(call: ToolCall, host: AgentToolHost, asks: Asks, signal: AbortSignal) {
  checkArguments(call);
  // Has to come before `changeOf`, which answers null for the undo and would send it on to
  // `runReadingTool`.
  if (call.name === "undo_last_change") return undoLastChange(host, asks);
  const change = changeOf(call.name);
  return change ? changeNotes(call, change, host, asks, signal) : runReadingTool(call, host);
}

/** Carries out a call of the model. Whatever goes wrong is an answer, too; it fails only when the run was stopped. */
export async function runAgentTool(
  call: ToolCall,
  host: AgentToolHost,
  asks: Asks,
  signal: AbortSignal,
): Promise<ToolResult> {
  const result = { type: "tool_result", id: call.id } as const;
  try {
    // The `await` belongs inside the `try`: without it a promise would be turned into JSON, and
    // its failure would miss the `catch`.
    return { ...result, content: JSON.stringify(await answerCall(call, host, asks, signal)) };
  } catch (error) {
    // All three conditions count. An AbortError that arrives while the run goes on, say from a
    // single download, is answered like any other failure.
    if (error instanceof DOMException && error.name === "AbortError" && signal.aborted) throw error;
    const message = error instanceof Error ? error.message : String(error);
    const content = error instanceof BuildError ? `Not built: ${message}` : message;
    return { ...result, content, isError: true };
  }
}
