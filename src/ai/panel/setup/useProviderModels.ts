import { useEffect, useState } from "react";
import type { AgentSettings } from "../../agent/agentRecords.ts";
import { listProviderModels } from "../../agent/models/listProviderModels.ts";
import { companyAt } from "../../agent/models/providers.ts";

/** A key is pasted or typed: only a whole one is worth a request. */
const typingPause = 400;

/** The models that the chosen provider offers; none until it has answered. */
export function useProviderModels(settings: AgentSettings): readonly string[] {
  const { kind, baseUrl, apiKey } = settings;
  const asked = `${kind} ${baseUrl} ${apiKey}`;
  const [answer, setAnswer] = useState<{ asked: string; models: readonly string[] }>();
  const canAsk = baseUrl.trim() !== "" && (apiKey.trim() !== "" || companyAt(baseUrl) === "openrouter");
  useEffect(() => {
    if (!canAsk) return undefined;
    const controller = new AbortController();
    const { signal } = controller;
    const timer = setTimeout(async () => {
      const models = await listProviderModels({ kind, baseUrl, apiKey }, signal);
      if (!signal.aborted) setAnswer({ asked, models });
    }, typingPause);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [canAsk, kind, baseUrl, apiKey, asked]);
  return answer?.asked === asked ? answer.models : [];
}
