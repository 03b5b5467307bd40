/*
 * Edits this device's notification settings: a main switch, one switch for each kind, and the
 * sound. The pane holds the single copy of the settings in state, and each control sends a partial
 * change through save, which stores the merged result before showing it. Turning the main switch
 * off hides the remaining controls but keeps their values. Failures from saving and from reading a
 * sound file end up in the same error line.
 */
import { AtSign, Bell, Play, UserCheck, Volume2 } from "lucide-react";
import { type ReactNode, useId, useRef, useState } from "react";
import type { NotificationKind } from "../../cloud/notifications/centreState.ts";
import {
  saveNotificationSettings,
  sendTestNotification,
} from "../../cloud/notifications/notificationService.ts";
import {
  maxSoundFileBytes,
  type NotificationSettings,
  notificationKindOptions,
  readNotificationSettings,
} from "../../cloud/notifications/notificationSettings.ts";
import { playNotificationSound } from "../../cloud/notifications/showNotification.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { readAsDataUrl } from "../../store/files/teamFileStore.ts";
import { Button, type IconComponent } from "../../ui/Button.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { Switch } from "../../ui/fields/Switch.tsx";

/**
 * The Record type makes the compiler demand an icon as soon as a new kind is added.
 */
const kindIcons: Record<NotificationKind, IconComponent> = {
  reminder: Bell,
  mention: AtSign,
  assign: UserCheck,
};

/**
 * Needs the desktop shell as well as the user agent, so a browser running on Windows does not
 * count.
 */
const isWindowsApp = () => desktop() !== undefined && /windows/i.test(navigator.userAgent);

/** Where notices appear, in the words of what runs Ruvel. */
function noteOn(): string {
  // The narrow cases come first. The Windows app also passes the plain desktop test below, so
  // swapping those two would give it the wrong text.
  if (phone())
    return "Ruvel shows reminders, mentions and assignments as phone notifications, also while it is closed. They always land in your inbox; these choices only change the notifications, on this phone.";
  if (isWindowsApp())
    return "Ruvel shows reminders, mentions and assignments as Windows notifications, also while it runs in the tray. They always land in your inbox; these choices only change the pop-ups, on this device.";
  if (desktop())
    return "Ruvel shows reminders, mentions and assignments as notifications of your computer while it is open. They always land in your inbox; these choices only change the pop-ups, on this device.";
  return "Ruvel shows reminders, mentions and assignments as notifications of your browser while it is open there. They always land in your inbox; these choices only change the pop-ups, on this device.";
}

/** What pops up on this device, and with which sound. */
export function NotificationsPane() {
  // The function itself is passed, not its result, so the stored settings are read once on mount
  // and not on each render.
  const [settings, setSettings] = useState(readNotificationSettings);
  const [error, setError] = useState("");
  const isPhone = phone() !== undefined;

  // The one way to change settings from this pane. It does not throw: a failed save becomes the
  // error text.
  const save = (change: Partial<NotificationSettings>) => {
    // The merge is shallow, so a change to kinds has to bring the complete object. The kind
    // switches do this by spreading settings.kinds first; sending just one kind would drop the
    // others.
    const changed = { ...settings, ...change };
    try {
      // Stored before the state changes: when this throws, the two lines below are skipped and the
      // controls keep showing the previous settings.
      saveNotificationSettings(changed);
      setSettings(changed);
      setError("");
    } catch {
      // Speaks of the sound because a chosen file's content is part of the settings and is by far
      // their largest value.
      setError("Could not save. Try a smaller sound file.");
    }
  };

  return (
    <section className="settings-content">
      <h2>Notifications</h2>
      <p className="form-note">{noteOn()}</p>
      <SettingLine
        label="Show notifications"
        hint="Turn off to keep everything quietly in the inbox."
        control={(id) => (
          <Switch on={settings.enabled} onChange={(enabled) => save({ enabled })} labelledBy={id} />
        )}
      />
      {settings.enabled && (
        <>
          <div className="settings-block">
            <h3>Notify me about</h3>
            {notificationKindOptions.map(({ kind, label, hint }) => (
              <SettingLine
                key={kind}
                icon={kindIcons[kind]}
                label={label}
                hint={hint}
                isWithin
                control={(id) => (
                  <Switch
                    on={settings.kinds[kind]}
                    onChange={(on) => save({ kinds: { ...settings.kinds, [kind]: on } })}
                    labelledBy={id}
                  />
                )}
              />
            ))}
          </div>
          {!isPhone && <SoundBlock settings={settings} save={save} onFailure={setError} />}
          <SettingLine
            label="Send a test notification"
            hint="See and hear how it will look."
            control={() => <Button onClick={() => void sendTestNotification()}>Send</Button>}
          />
        </>
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
    </section>
  );
}

/**
 * Lays out a label, a hint and a control in one row.
 */
function SettingLine({
  icon: Icon,
  label,
  hint,
  isWithin = false,
  control,
}: {
  icon?: IconComponent;
  label: string;
  hint: string;
  /** Stands in a block that draws its own line above. */
  isWithin?: boolean;
  /**
   * Receives the id of the label's element, so a control without a text of its own, such as a
   * switch, can point to it as its label. A control that carries its own text may ignore the id,
   * as the test button does.
   */
  control(labelId: string): ReactNode;
}) {
  // Unique for each row, so several rows can stand on one page without their label ids clashing.
  const id = useId();
  return (
    <div className={isWithin ? "person-row" : "settings-row"}>
      {Icon && <Icon size={16} />}
      <div className={isWithin ? "person-text" : undefined}>
        <p className="field-label" id={id}>
          {label}
        </p>
        <p className="field-hint">{hint}</p>
      </div>
      {control(id)}
    </div>
  );
}

/**
 * Keeps no copy of the settings: choices go up through save and come back as props. It is left out
 * on phones.
 */
function SoundBlock({
  settings,
  save,
  onFailure,
}: {
  settings: NotificationSettings;
  save(change: Partial<NotificationSettings>): void;
  onFailure(message: string): void;
}) {
  // The file input is hidden, and the visible button opens its file picker by clicking it through
  // this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const { sound, customSound, customSoundName } = settings;

  // Checks, reads, saves and then plays a picked file. Each failure stops before save, so the
  // previous sound stays in place.
  const readFile = async (file: File | undefined) => {
    if (!file) return;
    // The size is tested before reading, so a huge file is never loaded into memory. A file of
    // exactly the limit passes.
    if (file.size > maxSoundFileBytes) return onFailure("Pick a sound file under 1 MB.");
    // A rejected read becomes null, which leaves a single failure check below.
    const customSound = await readAsDataUrl(file).catch(() => null);
    if (customSound === null) return onFailure("Could not read that file.");
    const change = { sound: "custom" as const, customSound, customSoundName: file.name };
    save(change);
    // The settings variable still holds the values of the render that started this call, even
    // after save. Merging the change in again makes the new sound play and not the former one.
    playNotificationSound({ ...settings, ...change });
  };

  return (
    <div className="settings-block">
      <h3>Sound</h3>
      <Select
        label="Notification sound"
        value={sound}
        options={[
          { value: "default", label: isWindowsApp() ? "Windows default" : "System default" },
          { value: "none", label: "No sound" },
          { value: "custom", label: "Custom sound…" },
        ]}
        onChange={(chosen) => save({ sound: chosen })}
      />
      {sound === "custom" && (
        <div className="settings-form">
          <input
            ref={chooser}
            type="file"
            accept="audio/*"
            aria-label="Choose a sound file"
            hidden
            onChange={(event) => {
              // A closed picker can leave the list empty, and readFile ignores the undefined. The
              // file is taken here, before the input is cleared below.
              readFile(event.target.files?.[0]);
              // The same file can be picked again after a failure.
              event.target.value = "";
            }}
          />
          <Button icon={Volume2} onClick={() => chooser.current?.click()}>
            {customSound ? "Change sound file" : "Choose a sound file"}
          </Button>
          {customSound && (
            <Button variant="quiet" icon={Play} onClick={() => playNotificationSound(settings)}>
              {`Play ${customSoundName || "sound"}`}
            </Button>
          )}
        </div>
      )}
      {sound === "custom" && !customSound && (
        <p className="field-hint">Until you pick a file, notifications are silent.</p>
      )}
    </div>
  );
}
