import { registerAi } from "../../../ai/register.ts";
import { AgentParts } from "./AgentParts.tsx";

/** Runs once, when this code has come after the first screen. */
export function bringAgent(): typeof AgentParts {
  registerAi();
  return AgentParts;
}
