import { useAccount } from "../../../cloud/account/accountContext.ts";
import { Button } from "../../../ui/Button.tsx";
import { CardChoice } from "../../../ui/fields/Choice.tsx";
import { hostedAiOffered, usesHostedAi } from "../../agent/settings/hostedAi.ts";
import { useDesk, useDeskState } from "../desk/useDesk.ts";
import { OwnProvider } from "./OwnProvider.tsx";
import "./setup.css";

const sources = [
  { value: "ruvel", label: "Ruvel AI", hint: "Nothing to set up." },
  {
    value: "own",
    label: "Your own API key",
    hint: "Claude, ChatGPT, Gemini and more. You pay the provider.",
  },
] as const;

/** How the agent runs on this device. */
export function AgentSetup() {
  const desk = useDesk();
  const account = useAccount();
  const settings = useDeskState((state) => state.settings);
  if (!settings) return null;
  const isHosted = usesHostedAi(settings, account);
  return (
    <form
      className="agent-setup"
      onSubmit={(event) => {
        event.preventDefault();
        desk.set({ view: "chat" });
      }}
    >
      {hostedAiOffered(account) && (
        <CardChoice
          label="How the agent runs"
          value={settings.source}
          options={sources}
          onChange={(source) => desk.changeSettings({ ...settings, source })}
        />
      )}
      {!isHosted && <OwnProvider settings={settings} />}
      <Button type="submit" variant="primary" disabled={!isHosted && settings.apiKey.trim() === ""}>
        Done
      </Button>
    </form>
  );
}
