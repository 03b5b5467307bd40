/*
 * Lets a person pick hosted AI or an own key, and shows what the picked way still lacks. Choices
 * go to the settings of the desk at once, and each drawing works out from these and the account
 * whether a provider can be resolved. That answer enables the button and decides where Escape
 * leads; submitting saves nothing and only switches to the chat.
 */
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { Button } from "../../../ui/Button.tsx";
import { CardChoice } from "../../../ui/fields/Choice.tsx";
import { focusFirst } from "../../../ui/focus.ts";
import { isByFinger } from "../../../ui/isByFinger.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { hostedAiOffered, resolveAgentProvider, usesHostedAi } from "../../agent/settings/hostedAi.ts";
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

/** Opens for whoever uses the keyboard, too. A field that takes the focus by itself keeps it. */
function takeFocus(form: HTMLFormElement | null): void {
  // React passes null when the form goes. As this function stays the same between drawings, it is
  // not called again on every change, when it could pull the focus back into the form.
  if (form && !form.contains(document.activeElement) && !isByFinger()) focusFirst(form);
}

/** How the agent runs on this device. */
export function AgentSetup({ onClose }: { onClose(): void }) {
  const desk = useDesk();
  const account = useAccount();
  const settings = useDeskState((state) => state.settings);
  if (!settings) return null;
  // The two can differ: hosted AI may be picked and still not be usable, and then the way to it is
  // shown.
  const isHosted = usesHostedAi(settings, account);
  const isReady = resolveAgentProvider(settings, account) !== null;
  const openChat = () => desk.set({ view: "chat" });
  return (
    <form
      ref={takeFocus}
      className="agent-setup"
      onSubmit={(event) => {
        event.preventDefault();
        openChat();
      }}
      onKeyDown={(event) => {
        // Escape during the composition of an input method belongs to that method and must not
        // close the setup.
        if (event.key !== "Escape" || isImeKey(event.nativeEvent)) return;
        // The row that is open beside it stays.
        event.preventDefault();
        if (isReady) openChat();
        else onClose();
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
      {isHosted && !isReady && <WayToHostedAi />}
      <Button type="submit" variant="primary" disabled={!isReady}>
        Done
      </Button>
    </form>
  );
}

/** The server's AI answers those who may write in a workspace of its cloud. */
function WayToHostedAi() {
  // Drawn only while hosted AI is picked but not ready, so a team that is active here is taken for
  // one that the person can only read.
  const { user, activeTeam, openDialog } = useAccount();
  if (!user)
    return (
      <>
        <p>Sign in to use Ruvel AI, or use your own API key.</p>
        <Button onClick={() => openDialog({ kind: "auth", mode: "signin" })}>Sign in</Button>
      </>
    );
  if (activeTeam)
    return <p>You can only read this workspace, so Ruvel AI can't work here. Use your own API key.</p>;
  return (
    <>
      <p>Ruvel AI answers through the cloud. Turn on cloud sync for your notes, or use your own API key.</p>
      <Button onClick={() => openDialog({ kind: "create-team", workspace: "personal" })}>
        Turn on cloud sync
      </Button>
    </>
  );
}
