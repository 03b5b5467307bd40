/*
 * Lists add-ons with their details and lets people install, update, switch and remove them. The
 * pane joins two sources from the shared add-on state, what is installed and the server's
 * catalogue, into one row for each id. A row runs the actions of its buttons through one function
 * that shows what went wrong, while progress comes back through the shared state. Owners and
 * admins of a team can also mark an add-on as required, which is saved on the server and not in
 * that state.
 */
import { Puzzle, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import { errorText } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { AddonIcon } from "../../pages/palette/AddonIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { Switch } from "../../ui/fields/Switch.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import type { AddonManifest } from "../api/addonApi.ts";
import { useAddonState } from "../host/addonState.ts";
import { addonBaseUrl, compareVersions, isAddonCompatible } from "../host/catalog.ts";
import { fetchAddonRegistry, installAddon, setAddonEnabled, uninstallAddon } from "../host/installAddons.ts";
import { formatAddonSize } from "./formatAddonSize.ts";
import "./addonsPane.css";

/** Every add-on there is: what comes with Ruvel, what was installed, and what the server offers. */
export function AddonsSettingsPane({ team }: { team: TeamRecord | null }) {
  const { installed, catalog, catalogError } = useAddonState();
  // Asks for the catalogue once when the pane opens. The void keeps the promise from being
  // returned, as React would take it for a cleanup function.
  useEffect(() => void fetchAddonRegistry(), []);
  // Empty until the catalogue has come, so installed add-ons are listed without waiting for it.
  const offered = new Map((catalog ?? []).map((manifest) => [manifest.id, manifest]));
  // Installed add-ons come first, described by their catalogue entry where there is one. A Map
  // keeps the place of a key that is set again, so with a and b installed and b and c offered, the
  // rows are a, b, c. A row's manifest can therefore be newer than what is installed.
  const rows = new Map([
    ...Object.entries(installed).map(([id, { manifest }]) => [id, offered.get(id) ?? manifest] as const),
    ...offered,
  ]);
  return (
    <section className="addons-pane">
      <h2>Add-ons</h2>
      <p className="form-note">
        Built into Ruvel and on for everyone. Turn one off here if you don't use it; pages keep a picture of
        its content, so nothing disappears.
      </p>
      {rows.size === 0 &&
        (catalogError ? (
          <p role="alert" className="form-error">
            <span>{catalogError}</span> <Button onClick={() => void fetchAddonRegistry()}>Try again</Button>
          </p>
        ) : (
          !catalog && (
            <p className="addon-busy">
              <Spinner size={14} />
              Loading add-ons…
            </p>
          )
        ))}
      <ul>
        {Array.from(rows.values(), (manifest) => (
          <AddonRow key={manifest.id} manifest={manifest} offered={offered.get(manifest.id)} team={team} />
        ))}
      </ul>
    </section>
  );
}

interface AddonRowProps {
  manifest: AddonManifest;
  /** Its entry in the server's catalogue. */
  offered?: AddonManifest;
  /**
   * Null when there is no team to require anything; the tag and the checkbox are then left out.
   */
  team: TeamRecord | null;
}

/**
 * One add-on with its facts, messages and buttons. It keeps only the last message itself; whether
 * the add-on is installed or broken is read from the shared state.
 */
function AddonRow({ manifest, offered, team }: AddonRowProps) {
  const { id, name, description, author, license, size, icon } = manifest;
  const { installed, status, errors } = useAddonState();
  const [said, setSaid] = useState("");
  const own = installed[id];
  // The installed version goes first, because the manifest may be the catalogue's and describe a
  // later one.
  const version = own?.version ?? manifest.version;
  const isRequired = team?.requiredAddons.includes(id) === true;
  // Runs an action and shows its failure in the row. An action can fail in two ways, by answering
  // with a text or by throwing, and both end up as the message. Nothing is thrown on, so buttons
  // can call this without waiting for it.
  const act = async (action: () => Promise<unknown>) => {
    // Takes away the message of the last attempt before the next one starts.
    setSaid("");
    try {
      const answer = await action();
      setSaid(typeof answer === "string" ? answer : "");
    } catch (error) {
      setSaid(error instanceof Error ? error.message : String(error));
    }
  };
  const atOnce = formatAddonSize(size.install);
  return (
    <li className="addon-row">
      <span className="addon-row-icon">
        {own && icon ? <AddonIcon url={addonBaseUrl(id, version) + icon} size={22} /> : <Puzzle size={22} />}
      </span>
      <div className="addon-row-text">
        <h3>
          <span>{name}</span> <small translate="no">{version}</small>
          {own?.bundled && <span className="addon-tag">Built in</span>}
          {isRequired && team && <span className="addon-tag">{`Required by ${team.name}`}</span>}
        </h3>
        <p>{description}</p>
        <p className="form-note">
          <bdi translate="no">{author}</bdi> ·{" "}
          <bdi>
            {size.onDemand > 0 ? `${atOnce} (+${formatAddonSize(size.onDemand)} only if needed)` : atOnce}
          </bdi>
          {license && (
            <>
              {" · "}
              <bdi translate="no">{license}</bdi>
            </>
          )}
        </p>
        {status[id] === "broken" && (
          <p role="alert" className="form-error">{`Could not start: ${errors[id]}`}</p>
        )}
        {said && (
          <p role="alert" className="form-error">
            {said}
          </p>
        )}
        {offered && !isAddonCompatible(offered) && (
          <p className="form-error">Needs a newer version of Ruvel.</p>
        )}
        {team && !own?.bundled && <RequiredBox id={id} team={team} isRequired={isRequired} />}
      </div>
      <AddonRowActions manifest={manifest} offered={offered} act={act} />
    </li>
  );
}

interface AddonRowActionsProps extends Omit<AddonRowProps, "team"> {
  act(action: () => Promise<unknown>): Promise<void>;
}

/**
 * Shows one of three states: work in progress, not installed, or installed with its switch and
 * buttons.
 */
function AddonRowActions({ manifest: { id }, offered, act }: AddonRowActionsProps) {
  const { installed, busy } = useAddonState();
  const own = installed[id];
  // Comes first, so that the buttons are gone while work goes on and cannot start it twice.
  if (busy[id]) {
    return (
      <span className="addon-busy">
        <Spinner size={14} />
        {busy[id] === "installing" ? "Installing…" : "Removing…"}
      </span>
    );
  }
  if (!own) {
    return (
      <Button
        disabled={offered && !isAddonCompatible(offered)}
        onClick={() => void act(() => installAddon(id))}
      >
        Install
      </Button>
    );
  }
  // Empty when there is nothing to update to, which also hides the button. Built-in add-ons never
  // get one, and neither does a catalogue version that is the same or older.
  const update =
    offered && !own.bundled && compareVersions(offered.version, own.version) > 0 ? offered.version : "";
  return (
    <div className="addon-row-actions">
      {update && <Button onClick={() => void act(() => installAddon(id))}>{`Update to ${update}`}</Button>}
      <Switch
        label={own.enabled ? "Turn off" : "Turn on"}
        on={own.enabled}
        onChange={(on) => void act(() => setAddonEnabled(id, on))}
      />
      {!own.bundled && (
        <IconButton icon={Trash2} label="Uninstall" onClick={() => void act(() => uninstallAddon(id))} />
      )}
    </div>
  );
}

/** Owners and admins ask every member to install an add-on. */
function RequiredBox({ id, team, isRequired }: { id: string; team: TeamRecord; isRequired: boolean }) {
  // The hooks stand before the early return, since they must run on every render even for people
  // who may not change this.
  const { api, notify, upsertTeam } = useAccount();
  const [isSaving, setSaving] = useState(false);
  if (team.kind !== "team" || !["owner", "admin"].includes(team.role)) return null;
  const save = async (wanted: boolean) => {
    // The whole list is sent, not just the change. Taking the id out first means it cannot be in
    // there twice: asking for b in [a, b] sends [a, b] again, and unticking it sends [a].
    const others = team.requiredAddons.filter((other) => other !== id);
    setSaving(true);
    try {
      const answer = await api.request("PATCH", apiPath`/api/teams/${team.id}`, {
        requiredAddons: wanted ? [...others, id] : others,
      });
      // The box shows what the team record says, so it changes only when the server's answer is
      // stored here. After a failure it stays as it was.
      upsertTeam((answer as { team: TeamRecord }).team);
    } catch (error) {
      notify(errorText(error, "Could not save"), "error");
    } finally {
      // Runs after success and failure alike, or the box would stay disabled.
      setSaving(false);
    }
  };
  return (
    <Checkbox
      checked={isRequired}
      disabled={isSaving}
      label={`Ask everyone in ${team.name} to install it`}
      onChange={(wanted) => void save(wanted)}
    />
  );
}
