/*
 * Decides whether a page gives way to the question what to build, or is drawn with or without a
 * banner. Local entries for each team remember that the question was answered, or a prompt that
 * still waits. The record of a finished build comes from the external store beside this component,
 * by the id of the active workspace. Prompts from the question and suggestions from the banner
 * both reach the agent through the screen's memory, while sample rows are removed through the
 * workspace store.
 */
import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import type { AgentRequest } from "../../../ai/agent/agentRequest.ts";
import { hostedAiTeam } from "../../../ai/agent/settings/hostedAi.ts";
import { FirstBuildScreen } from "../../../ai/panel/firstBuild/FirstBuildScreen.tsx";
import { FirstBuiltBanner } from "../../../ai/panel/firstBuild/FirstBuiltBanner.tsx";
import type { FirstBuiltRecord } from "../../../ai/panel/firstBuild/firstBuiltRecord.ts";
import { clearSampleRows } from "../../../ai/panel/firstBuild/sampleRows.ts";
import type { TeamRecord } from "../../../api/contract/records.ts";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { reportOnboardingStep } from "../../../cloud/onboarding/reportOnboardingStep.ts";
import { isUntouchedStarterPage } from "../../../model/starter/starterPages.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "../../../store/device/localEntries.ts";
import { useSettledWorkspace } from "../../../store/workspace/useSettledWorkspace.ts";
import { useOpenStore, useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { useScreen, useScreenState } from "../screenContext.ts";
import type { ScreenMemory } from "../screenState.ts";
import { followFirstBuilt, keepFirstBuilt, readFirstBuilt } from "./firstBuiltRecords.ts";

const day = 86_400_000;

/**
 * The team's id is part of both keys, so an answer in one workspace does not silence the question
 * in another. mayShowFirstBuild spells out the pending key itself, so the two must change
 * together.
 */
const usedKey = (team: TeamRecord) => `ruvel.first-build.${team.id}`;
const pendingKey = (team: TeamRecord) => `ruvel.first-build-pending.${team.id}`;

/** What this device remembers of the first build of a workspace. */
interface Remembered {
  /**
   * The team these values were read for. Comparing it with the current team shows when they have
   * to be read again.
   */
  teamId: string | undefined;
  isUsed: boolean;
  /** The request that waits for a connection. */
  pending: string;
}

const remembered = (team: TeamRecord | null): Remembered => ({
  teamId: team?.id,
  isUsed: team !== null && readLocalEntry(usedKey(team)) !== null,
  pending: (team && readLocalEntry(pendingKey(team))) ?? "",
});

/** Screens on which somebody saw the question. */
const reported = new WeakSet<ScreenMemory>();

interface FirstBuildProps {
  pageId: string;
  /** Draws the page, with what stands over its content. */
  draw(banner?: ReactNode): ReactNode;
}

/** What a new workspace begins with, and the banner over what was built there; otherwise the page as it is. */
export function FirstBuild({ pageId, draw }: FirstBuildProps) {
  const account = useAccount();
  const { activeId, activeTeam, activeSpace, cloudTeam } = account;
  const { readOnly } = useWorkspaceStatus(useOpenStore());
  const built = useSyncExternalStore(followFirstBuilt, () => readFirstBuilt(activeId));
  // An active space counts as having no team, even when a cloud team is known. The cloud team
  // steps in just when neither a team nor a space is active.
  const team = activeTeam ?? (activeSpace ? null : cloudTeam);
  const canBuild = !readOnly && team !== null && hostedAiTeam(account)?.id === team.id;
  // Gets null instead of being left out, because hooks must run in the same order at every render.
  const question = useQuestion(canBuild ? team : null);
  if (question) return question;
  return draw(built?.pageId === pageId && !readOnly && <Banner built={built} />);
}

function useAskAgent() {
  const { memory } = useScreen();
  return (request: Omit<AgentRequest, "id">) =>
    memory.set({ agent: { isOpen: true, request: { id: Date.now(), ...request } } });
}

/** Asks what to build as long as nobody made a page in a new workspace or wrote in one. */
function useQuestion(team: TeamRecord | null): ReactNode {
  const { memory } = useScreen();
  const { api } = useAccount();
  const askAgent = useAskAgent();
  const workspace = useSettledWorkspace();
  // The time of the first render is held, so a question that appeared shortly before the first day
  // ended does not vanish while somebody types an answer.
  const [now] = useState(Date.now);
  const [{ teamId, isUsed, pending }, remember] = useState(() => remembered(team));
  // Setting state while rendering makes React start over at once, before the old team's values
  // reach the screen. It ends there, because the new values carry the id that is compared.
  if (teamId !== team?.id) remember(remembered(team));
  /** Whoever opens a page wants to see it. The way back leads to the question. */
  const isElsewhere = useScreenState(({ navigation, isPageChosen }) => isPageChosen || navigation.at > 0);
  // An answer given outweighs everything else, even a waiting prompt. Without one, a team 25 hours
  // old is asked again just if a prompt waits; a team one hour old is asked if its pages are
  // untouched, which also holds when it has none.
  const isShown =
    team !== null &&
    !isElsewhere &&
    !isUsed &&
    (pending !== "" ||
      (now - team.createdAt < day &&
        Object.values(workspace.pages).every((page) => isUntouchedStarterPage(workspace, page))));
  useEffect(() => {
    if (!isShown || reported.has(memory)) return;
    // Marked on the screen's memory and not in the component, so that mounting again on the same
    // screen does not report a second time.
    reported.add(memory);
    reportOnboardingStep(api, "shown");
  }, [isShown, memory, api]);
  if (!isShown) return null;

  // The entries are written first, because remember reads them back: that turns isUsed true and
  // takes the question away.
  const end = (step: "sent" | "skipped") => {
    reportOnboardingStep(api, step);
    keepLocalEntry(usedKey(team), "1");
    removeLocalEntry(pendingKey(team));
    remember(remembered(team));
  };
  return (
    <FirstBuildScreen
      pending={pending}
      onBuild={(prompt) => {
        end("sent");
        askAgent({ prompt, firstBuild: true });
      }}
      onSkip={() => end("skipped")}
      onKeep={(prompt) => {
        // The used entry stays unwritten here, so the question remains and offers the kept prompt
        // again, also after the first day.
        keepLocalEntry(pendingKey(team), prompt);
        remember(remembered(team));
      }}
    />
  );
}

function Banner({ built }: { built: FirstBuiltRecord }) {
  const store = useOpenStore();
  const { activeId, api } = useAccount();
  const workspace = useSettledWorkspace();
  const askAgent = useAskAgent();
  const keep = (record: FirstBuiltRecord | null) => keepFirstBuilt(activeId, record);
  const ask = (suggestion: string) => {
    reportOnboardingStep(api, "next_change");
    // Reads the record anew, since it may have changed between the click and this moment. Writing
    // back the one from the click could return a banner that was closed meanwhile.
    const onTaken = () => {
      const now = readFirstBuilt(activeId);
      if (now) keep({ ...now, suggestions: now.suggestions.filter((other) => other !== suggestion) });
    };
    askAgent({ prompt: suggestion, chatId: built.chatId, onTaken });
  };
  const clear = () => {
    reportOnboardingStep(api, "cleared");
    store.update((now) => clearSampleRows(now, built));
  };
  // The comparison below relies on clearSampleRows handing back the very same workspace when there
  // is nothing to remove.
  return (
    <FirstBuiltBanner
      built={built}
      // Undo brings them back.
      hasSamples={clearSampleRows(workspace, built) !== workspace}
      onAsk={ask}
      onClearSamples={clear}
      onClose={() => keep(null)}
    />
  );
}
