/*
 * Shows the choices for theme, language, page font, interface size and save status. Theme, font
 * and save status are read from the workspace's settings, while the interface size comes in as its
 * own prop; changes to these four go out through callbacks, and the pane keeps no state. Language
 * takes another path: it is read directly, reported to the server for a signed-in user and then
 * switched.
 */
import { Monitor, Moon, Sun } from "lucide-react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { type Language, readLanguage, switchLanguage } from "../../i18n/language.ts";
import type { Workspace, WorkspaceSettings } from "../../model/records.ts";
import { phone } from "../../platform/shell.ts";
import { CardChoice, type ChoiceOption } from "../../ui/fields/Choice.tsx";
import { Switch } from "../../ui/fields/Switch.tsx";

/**
 * The setting may be absent in a workspace. NonNullable removes that case here, and the pane fills
 * in the default when it reads the settings.
 */
type Theme = NonNullable<WorkspaceSettings["theme"]>;
type PageFont = NonNullable<WorkspaceSettings["pageFont"]>;

export interface PreferencesProps {
  onSetTheme(theme: Theme): void;
  /**
   * Carries no value, unlike the other callbacks: the receiver has to flip the stored setting
   * itself.
   */
  onToggleSaveStatus(): void;
  onSetPageFont(font: PageFont): void;
  /** The interface scale of this device. */
  uiScale: number;
  onSetUiScale(scale: number): void;
}

const themeOptions: readonly ChoiceOption<Theme>[] = [
  { value: "system", label: "System", hint: "Match your device", icon: Monitor },
  { value: "light", label: "Light", hint: "Paper-like", icon: Sun },
  { value: "dark", label: "Dark", hint: "Low-light", icon: Moon },
];

const languageOptions: readonly ChoiceOption<Language>[] = [
  { value: "en", label: "English", isFixed: true },
  { value: "ar", label: "العربية", isFixed: true },
];

/**
 * Returns a component, because an option's icon is a component and not an element. The calls below
 * run once when the module loads, so each sample keeps its identity between renders and React does
 * not remount it.
 */
const fontSample = (font: PageFont) => () => (
  <span className="font-sample" data-font={font} translate="no" aria-hidden="true">
    Ag
  </span>
);
const fontOptions: readonly ChoiceOption<PageFont>[] = [
  { value: "default", label: "Default", icon: fontSample("default") },
  { value: "serif", label: "Serif", icon: fontSample("serif") },
  { value: "mono", label: "Mono", icon: fontSample("mono") },
];

/**
 * Scales a base of 13 pixels: 0.8 gives 10.4 and 1.25 gives 16.25, so the cards preview their
 * relative sizes.
 */
const sizeSample = (scale: number) => () => (
  <span className="size-sample" style={{ fontSize: 13 * scale }} translate="no" aria-hidden="true">
    Aa
  </span>
);
/**
 * The cards work with strings, so a scale is stored as text and turned back with Number on
 * choosing. Rounding matters for the label: 1.1 * 100 is 110.00000000000001 in floating point and
 * would otherwise be shown like that. A current scale outside these five matches no card.
 */
const sizeOptions: readonly ChoiceOption<string>[] = [0.8, 0.9, 1, 1.1, 1.25].map((scale) => ({
  value: String(scale),
  label: `${Math.round(scale * 100)}%`,
  icon: sizeSample(scale),
  isFixed: true,
}));

/** Nobody waits longer for a server that is away. */
const longestTelling = 2000;

/** How the interface looks and reads for this person. */
export function PreferencesPane({
  workspace,
  onSetTheme,
  onToggleSaveStatus,
  onSetPageFont,
  uiScale,
  onSetUiScale,
}: PreferencesProps & { workspace: Workspace }) {
  const { api, user } = useAccount();
  // Tells the server before switching, but the switch does not depend on the outcome.
  const chooseLanguage = async (language: Language) => {
    // The time limit starts counting here, when the signal is created, so the options are built
    // anew for each choice.
    const options = { quiet: true, signal: AbortSignal.timeout(longestTelling) };
    // A refusal, a lost connection or the time limit is swallowed on purpose, so the line below
    // still runs. Signed out, the request is skipped and the switch is immediate.
    if (user) await api.setLanguage(language, options).catch(() => {});
    switchLanguage(language);
  };
  // Defaults apply only to settings that are undefined, so a workspace that never chose shows
  // System, Default and a switch that is off.
  const { theme = "system", pageFont = "default", showSaveStatus = false } = workspace.settings;
  return (
    <section className="settings-content">
      <h2>Preferences</h2>
      <div className="settings-choice" data-columns="3">
        <CardChoice label="Theme" value={theme} options={themeOptions} onChange={onSetTheme} />
      </div>
      <div className="settings-choice" data-columns="2">
        <CardChoice
          label="Language"
          value={readLanguage()}
          options={languageOptions}
          onChange={(language) => void chooseLanguage(language)}
        />
        <p className="field-hint">
          Changes every menu, button and setting. Your pages stay as you wrote them.
        </p>
      </div>
      <div className="settings-choice" data-columns="3">
        <CardChoice label="Text font" value={pageFont} options={fontOptions} onChange={onSetPageFont} />
        <p className="field-hint">Used for the text of every page.</p>
      </div>
      <div className="settings-choice" data-columns="5">
        <CardChoice
          label="Interface size"
          value={String(uiScale)}
          options={sizeOptions}
          onChange={(scale) => onSetUiScale(Number(scale))}
        />
        {!phone() && (
          <p className="field-hint">
            Also changes from the keyboard, anywhere in Ruvel. See Keyboard shortcuts.
          </p>
        )}
      </div>
      <div className="settings-row">
        <div>
          <p className="field-label" id="show-save-status">
            Show save status
          </p>
          <p className="field-hint">“Saved” and “Syncing” in the title bar. Problems always show.</p>
        </div>
        <Switch on={showSaveStatus} onChange={onToggleSaveStatus} labelledBy="show-save-status" />
      </div>
    </section>
  );
}
