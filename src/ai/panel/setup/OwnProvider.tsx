/*
 * Edits the settings of a person's own AI provider. Nothing is held here but an address that is
 * still being typed: the other fields show the settings passed in and send a whole new object to
 * the desk. Provider, key and address also drive the request for the models that the pickers
 * offer, so their lists fill while the form is open.
 */
import { ArrowUpRight } from "lucide-react";
import { useState } from "react";
import { openLink } from "../../../api/links.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { isByFinger } from "../../../ui/isByFinger.ts";
import type { AgentSettings, Effort } from "../../agent/agentRecords.ts";
import { type AgentProviderPreset, agentProviderPresets } from "../../agent/models/providers.ts";
import { fastModelOf, withAddress, withProvider } from "../../agent/settings/agentSettings.ts";
import { ProviderSelect } from "../../ProviderSelect.tsx";
import { useDesk } from "../desk/useDesk.ts";
import { ModelPicker } from "./ModelPicker.tsx";
import { useProviderModels } from "./useProviderModels.ts";

const presets: readonly AgentProviderPreset[] = agentProviderPresets;

const efforts: readonly { value: Effort | ""; label: string }[] = [
  { value: "", label: "Default" },
  { value: "low", label: "Low: cheapest" },
  { value: "medium", label: "Medium" },
  { value: "high", label: "High: most careful" },
];

/** The person's own provider: its key first, since nothing works without one. */
export function OwnProvider({ settings }: { settings: AgentSettings }) {
  const desk = useDesk();
  const models = useProviderModels(settings);
  // A provider name that no preset bears falls back to the first preset, so the select, the key
  // link and the address field have one to read.
  const preset = presets.find(({ name }) => name === settings.provider) ?? agentProviderPresets[0];
  const { keyPage } = preset as AgentProviderPreset;
  // Fields pass only what they change; the rest is copied from the settings last drawn, as the
  // desk is given the whole object.
  const change = (part: Partial<AgentSettings>) => desk.changeSettings({ ...settings, ...part });
  // A new provider is more than one changed field: `withProvider` makes whole settings from the
  // preset, and they are set once it has answered.
  const choose = async (next: AgentProviderPreset) =>
    desk.changeSettings(await withProvider(desk.userId, settings, next));
  // The key on the block of later fields makes React build it anew for another provider. Without
  // it, a picker switched to free text would stay so, and the address field would go on showing
  // the former address, as it reads the settings only when first drawn. The fallback of the fast
  // model is worked out with the choice blanked, so that it names what runs without one.
  return (
    <>
      <p>
        The agent uses your own AI account. Your key stays on this device and is sent only to the provider you
        pick.
      </p>
      <ProviderSelect presets={presets} value={preset.name} onChoose={(next) => void choose(next)} />
      <TextField
        label="API key"
        type="password"
        dir="ltr"
        autoComplete="off"
        spellCheck={false}
        autoFocus={!isByFinger()}
        placeholder="Paste your key"
        value={settings.apiKey}
        onChange={(event) => change({ apiKey: event.target.value })}
      />
      {keyPage && (
        <button type="button" className="agent-get-key" onClick={() => void openLink(keyPage)}>
          <span>Get a key</span>
          <ArrowUpRight size={14} className="points-along" aria-hidden="true" />
        </button>
      )}
      <div className="agent-later" key={settings.provider}>
        <ModelPicker
          label="Model"
          value={settings.model}
          models={models}
          onChange={(model) => change({ model })}
        />
        <ModelPicker
          label="Fast model for writing help (Ctrl+J)"
          value={settings.fastModel}
          models={models}
          fallback={fastModelOf({ ...settings, fastModel: "" })}
          onChange={(fastModel) => change({ fastModel })}
        />
        <ModelPicker
          label="Model for changes after the first build"
          hint="A chat builds with the main model, then uses this one for edits. A smaller model here costs far less."
          value={settings.editModel}
          models={models}
          fallback={settings.model}
          onChange={(editModel) => change({ editModel })}
        />
        <Select
          label="Effort"
          hint="How hard the model thinks on changes after a chat's first build. First builds always use Default, so they come out complete. Lower costs less. If calls fail, set it back to Default: not every model accepts it."
          value={settings.effort}
          options={efforts}
          onChange={(effort) => change({ effort })}
        />
        {preset.baseUrl === "" && <Address settings={settings} />}
        <Checkbox
          label="Let it search the web when it needs facts"
          checked={settings.webSearch}
          onChange={(webSearch) => change({ webSearch })}
        />
      </div>
    </>
  );
}

/** Counts once its field is left: half an address may be that of somebody else, who would be sent the key. */
function Address({ settings }: { settings: AgentSettings }) {
  const desk = useDesk();
  // Typing changes only this draft; the settings, and with them the request for models, see it
  // when `keep` runs.
  const [address, setAddress] = useState(settings.baseUrl);
  const keep = async () => {
    // Spaces around the address do not count, and leaving the field unedited writes nothing.
    if (address.trim() !== settings.baseUrl)
      desk.changeSettings(await withAddress(desk.userId, settings, address.trim()));
  };
  return (
    <TextField
      label="Address"
      type="url"
      dir="ltr"
      translate="no"
      autoComplete="off"
      spellCheck={false}
      placeholder="https://ai.example.com/v1"
      value={address}
      onChange={(event) => setAddress(event.target.value)}
      onBlur={() => void keep()}
      onKeyDown={(event) => {
        // Enter does not move the focus by itself, so no blur would save the address here.
        if (event.key === "Enter") void keep();
      }}
    />
  );
}
