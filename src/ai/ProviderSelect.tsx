import { Select } from "../ui/fields/Select.tsx";

interface ProviderSelectProps<Preset> {
  presets: readonly Preset[];
  /** The name of the chosen one. */
  value: string;
  onChoose(preset: Preset): void;
}

/** Chooses among the services for which people bring their own key. The one without an address is any other. */
export function ProviderSelect<Preset extends { name: string; baseUrl: string }>({
  presets,
  value,
  onChoose,
}: ProviderSelectProps<Preset>) {
  return (
    <Select
      label="Provider"
      value={value}
      options={presets.map(({ name, baseUrl }) => ({ value: name, label: name, isOwnText: baseUrl !== "" }))}
      onChange={(name) => {
        const preset = presets.find((one) => one.name === name);
        if (preset) onChoose(preset);
      }}
    />
  );
}
