/*
 * Stands in for a block that its add-on cannot draw: the stored preview, or an empty picture where
 * there is no address for it, and a notice below. AddonWay picks from the add-on state one thing
 * to say or offer, and the first case that fits wins.
 */
import { Puzzle } from "lucide-react";
import { useState } from "react";
import type { AddonBlock } from "../../model/records.ts";
import { useMediaUrl } from "../../store/files/fileStoreContext.ts";
import { Button } from "../../ui/Button.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import { previewIn } from "../api/darkPreview.ts";
import { areAddonsKnown, useAddonState } from "../host/addonState.ts";
import { installAddon, setAddonEnabled } from "../host/installAddons.ts";
import { useAddonTheme } from "./useAddonTheme.ts";

/** Shows the picture of a block whose add-on cannot draw it now, and what can be done about that. */
export function AddonMissingPlaceholder({ block, name }: { block: AddonBlock; name: string }) {
  const { url } = useMediaUrl(block.preview);
  const theme = useAddonTheme();
  return (
    <div className="addon-missing" contentEditable={false}>
      {url ? (
        <img src={previewIn(theme, url)} alt={block.text || name} draggable={false} />
      ) : (
        <div className="addon-missing-picture" />
      )}
      <div className="addon-missing-notice">
        <Puzzle size={16} />
        <span>{`Made with ${name}`}</span>
        <AddonWay id={block.addon} name={name} />
      </div>
    </div>
  );
}

function AddonWay({ id, name }: { id: string; name: string }) {
  const state = useAddonState();
  const { busy, status, errors, installed, catalog } = state;
  // Stands before the early returns, as hooks must, and so a failed install's message outlasts the
  // spinner shown meanwhile.
  const [error, setError] = useState("");
  // Until the add-ons are known, the cases below would call an installed one unavailable.
  if (busy[id] || status[id] === "loading" || !areAddonsKnown(state)) {
    return (
      <span className="addon-busy">
        <Spinner size={14} />
        {busy[id] === "installing" ? "Installing…" : "Loading…"}
      </span>
    );
  }
  // Comes before the check for installed, since a broken add-on may be installed too and would be
  // offered to turn on.
  if (status[id] === "broken") return <span role="alert">{`${name} could not start: ${errors[id]}`}</span>;
  if (installed[id]) {
    return <Button onClick={() => void setAddonEnabled(id, true)}>{`Turn on ${name}`}</Button>;
  }
  // A catalog that is not there counts like one without this add-on.
  if (!catalog?.some((entry) => entry.id === id)) return <span>{`${name} is not available here`}</span>;
  // An answer of null or undefined means there is nothing to report. The old message goes first,
  // so that it does not stand beside a new attempt.
  const install = async () => {
    setError("");
    setError((await installAddon(id)) ?? "");
  };
  return (
    <>
      <Button onClick={() => void install()}>Install to edit</Button>
      {error && <p role="alert">{error}</p>}
    </>
  );
}
