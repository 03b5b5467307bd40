/*
 * Lets the person choose how speech is written out and polished, and stores each change on this
 * device. The pane holds one copy of the settings, read once when it opens, and hands the blocks
 * below it a `change` function that merges a part, shows it and saves it. The provider fields
 * serve both services: they report only what changed, and the pane puts that into the right half
 * of the settings.
 */
import { ArrowUpRight } from "lucide-react";
import { Fragment, useEffect, useState } from "react";
import { openLink } from "../../api/links.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import {
  type ProviderPreset,
  polishProviderPresets,
  speechProviderPresets,
} from "../../cloud/voice/voiceProviders.ts";
import {
  chosenProvider,
  hostedVoiceTeam,
  readVoiceSettings,
  saveVoiceSettings,
  type VoiceSettings,
} from "../../cloud/voice/voiceSettings.ts";
import { localize } from "../../i18n/localize.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { parseChatEmphasis } from "../agent/chats/chatEmphasis.ts";
import { ProviderSelect } from "../ProviderSelect.tsx";
import "./voicePane.css";

/**
 * Only a placeholder that shows the form of an address; it is never saved as a value.
 */
const sampleAddress = "https://api.example.com/v1";

/** How speech becomes text on this device. */
export function VoiceSettingsPane() {
  const account = useAccount();
  const [settings, setSettings] = useState<VoiceSettings | null>(null);
  // Until the settings are read they stay null and the blocks are not drawn, so no field shows a
  // value that isn't the stored one. `void` keeps the promise from being returned to React as a
  // cleanup.
  useEffect(() => void readVoiceSettings().then(setSettings), []);
  // Merges at the top level only, so a caller that changes one field of `speech` or `polish` must
  // spread the rest of it as well, or the key and model beside it are lost.
  const change = (part: Partial<VoiceSettings>) => {
    if (!settings) return;
    // Built from the settings of this render. Whatever belongs to one action has to come in a
    // single part, since a second call in the same handler would start from the old settings
    // again.
    const next = { ...settings, ...part };
    setSettings(next);
    // The field shows the new value before it is stored, and keeps showing it when saving fails;
    // the notice is then the only sign.
    saveVoiceSettings(next).catch(() => account.notify("This device could not keep the settings.", "error"));
  };
  return (
    <section className="settings-content">
      <h2>Voice notes</h2>
      {phone() ? (
        <p className="form-note">
          Type /dictate to turn your voice into text, or /dictate polished to also clean it up with
          punctuation, paragraphs and lists. Tap Done to finish. Your own API keys are saved on this device
          only and sent only to the provider you choose.
        </p>
      ) : (
        <KeysNote />
      )}
      {settings && (
        <>
          <HostedVoice settings={settings} change={change} />
          <section className="settings-block voice-provider">
            <h3>Speech to text</h3>
            <ProviderFields
              presets={speechProviderPresets}
              value={settings.speech}
              onChange={(part) => change({ speech: { ...settings.speech, ...part } })}
            />
            <TextField
              label="Language (optional)"
              placeholder="Detect automatically, or a code like en or ar"
              value={settings.speech.language}
              onChange={(event) =>
                change({ speech: { ...settings.speech, language: event.target.value.trim() } })
              }
            />
          </section>
          <section className="settings-block voice-provider">
            <h3>Polishing</h3>
            <p className="form-note">
              Used by /dictate polished: a language model rewrites the transcript as tidy notes.
            </p>
            <ProviderFields
              presets={polishProviderPresets}
              value={settings.polish}
              onChange={(part) => change({ polish: { ...settings.polish, ...part } })}
            />
          </section>
        </>
      )}
    </section>
  );
}

/** One sentence in either language, with its keys in bold. */
function KeysNote() {
  // Translated as one sentence with its asterisks, so that a language can order the keys as it
  // needs. Only then is it cut into plain and bold parts.
  const text = localize(
    "Press **Space** on an empty line, **Ctrl + Space** anywhere, or type **/dictate** to turn your voice into text. Press **Ctrl + Win** (or type **/dictate polished**) to also clean it up with punctuation, paragraphs and lists. Press Space, Enter or Ctrl + Win to finish. Your own API keys are saved on this device only and sent only to the provider you choose.",
  );
  return (
    <p className="form-note" translate="no">
      {parseChatEmphasis(text).map(({ text: part, bold }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
        <Fragment key={index}>{bold ? <b dir="auto">{part}</b> : part}</Fragment>
      ))}
    </p>
  );
}

interface BlockProps {
  settings: VoiceSettings;
  change(part: Partial<VoiceSettings>): void;
}

/** What the server does by itself, where it does. */
function HostedVoice({ settings: { ownKeys, detectMeetings }, change }: BlockProps) {
  // Without such a team there is nothing to turn off, and the person sees just the fields for
  // their own keys.
  const team = hostedVoiceTeam(useAccount());
  if (!team) return null;
  return (
    <section className="settings-block">
      <h3>Ruvel Voice</h3>
      <p className="form-note">
        {ownKeys
          ? `Turned off: dictation in ${team.name} uses your own keys below.`
          : `Dictation and polishing in ${team.name} run on Ruvel, with no key needed. Recordings go through Ruvel's server to the speech service that it uses, and are not kept.`}
      </p>
      {desktop()?.meetings && (
        <Checkbox
          label="Offer to take notes when a Zoom, Teams or Google Meet call starts (stops by itself when the call ends)"
          checked={detectMeetings}
          onChange={(checked) => change({ detectMeetings: checked })}
        />
      )}
      <Checkbox
        label="Use my own API keys instead"
        checked={ownKeys}
        onChange={(checked) => change({ ownKeys: checked })}
      />
    </section>
  );
}

interface ProviderFieldsProps<Kind extends string> {
  presets: readonly ProviderPreset<Kind>[];
  value: Pick<ProviderPreset<Kind>, "kind" | "baseUrl" | "model"> & { apiKey: string };
  /**
   * Gets only the fields that changed; whoever listens lays them over the old value.
   */
  onChange(part: Partial<ProviderFieldsProps<Kind>["value"]>): void;
}

/** Which service, and the key for it. */
function ProviderFields<Kind extends string>({ presets, value, onChange }: ProviderFieldsProps<Kind>) {
  // The last preset must be the one with a free address, as it stands in for every address that no
  // preset has.
  const custom = presets.at(-1);
  // The choice is worked out from the saved address, not stored. Presets without an address are
  // skipped, so an empty one falls to the custom preset and its address field appears. When a
  // typed address equals that of a preset, that preset is shown and the field goes away.
  const preset = presets.find(({ baseUrl }) => baseUrl && baseUrl === value.baseUrl) ?? custom;
  // Held in a constant so that the check before the button still counts inside its click handler.
  const keyPage = preset?.keyPage;
  return (
    <>
      <ProviderSelect
        presets={presets}
        value={preset?.name ?? ""}
        onChoose={(next) => onChange(chosenProvider(next))}
      />
      <TextField
        label="Model"
        dir="ltr"
        value={value.model}
        onChange={(event) => onChange({ model: event.target.value })}
      />
      {preset === custom && (
        <TextField
          label="API address"
          type="url"
          dir="ltr"
          placeholder={sampleAddress}
          value={value.baseUrl}
          onChange={(event) => onChange({ baseUrl: event.target.value })}
        />
      )}
      <TextField
        label="API key"
        type="password"
        dir="ltr"
        autoComplete="off"
        spellCheck={false}
        value={value.apiKey}
        onChange={(event) => onChange({ apiKey: event.target.value })}
      />
      {keyPage && (
        <button type="button" className="link-button" onClick={() => void openLink(keyPage)}>
          <span>Get a key</span>
          <ArrowUpRight size={14} className="points-along" aria-hidden="true" />
        </button>
      )}
    </>
  );
}
