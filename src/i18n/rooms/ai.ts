/*
 * Gathers six tables of Arabic texts into one room. The `ai` entry of textRooms.ts imports this
 * module on demand and takes `tables`.
 */
import { agentTexts } from "../arabic/agent.ts";
import { agentPanelTexts } from "../arabic/agentPanel.ts";
import { connectorTexts } from "../arabic/connectors.ts";
import { integrationTexts } from "../arabic/integrations.ts";
import { voiceTexts } from "../arabic/voice.ts";
import { writingHelpTexts } from "../arabic/writingHelp.ts";

export const tables = [
  agentTexts,
  agentPanelTexts,
  connectorTexts,
  integrationTexts,
  voiceTexts,
  writingHelpTexts,
];
