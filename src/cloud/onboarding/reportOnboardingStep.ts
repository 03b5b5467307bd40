import type { ApiClient } from "../../api/apiClient.ts";
import type { onboardingSteps } from "../../api/contract/records.ts";

/** Tells the server how far somebody came with their first build; a failure matters to nobody. */
export function reportOnboardingStep(
  api: Pick<ApiClient, "post">,
  step: (typeof onboardingSteps)[number],
  ms?: number,
): void {
  const body = ms === undefined ? {} : { ms: Math.round(ms) };
  api.post(`/api/onboarding/${step}`, body, { quiet: true }).catch(() => {});
}
