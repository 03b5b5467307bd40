/*
 * Compares the add-ons a team requires with those installed and offers to install the missing ones
 * with one button. Both lists come from the shared add-on state, so the banner goes away once
 * nothing is missing.
 */
import { Puzzle } from "lucide-react";
import { useState } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";
import { Banner } from "../../ui/Banner.tsx";
import { Button } from "../../ui/Button.tsx";
import { useAddonState } from "../host/addonState.ts";
import { installAddon } from "../host/installAddons.ts";

/** Tells members which add-ons their workspace uses that they don't have. */
export function RequiredAddonsBanner({ team }: { team: TeamRecord }) {
  const { installed, catalog, busy } = useAddonState();
  const [error, setError] = useState("");
  // An id that the catalogue does not have is left out, since there would be no name to show.
  // Until the catalogue has come, nothing counts as missing.
  const missing = team.requiredAddons.flatMap((id) =>
    installed[id] ? [] : (catalog?.filter((entry) => entry.id === id) ?? []),
  );
  if (missing.length === 0) return null;
  const isBusy = missing.some(({ id }) => busy[id]);
  const install = async () => {
    setError("");
    // One after the other; the first failure is shown in place of the text and the rest are not
    // tried.
    for (const { id } of missing) {
      const failure = await installAddon(id);
      if (failure) return setError(failure);
    }
  };
  const names = missing.map(({ name }) => name).join(", ");
  return (
    <div className="workspace-banner" data-tone="info">
      <Banner
        icon={Puzzle}
        actions={
          <Button disabled={isBusy} onClick={() => void install()}>
            {isBusy ? "Installing…" : "Install"}
          </Button>
        }
      >
        {error ||
          (missing.length > 1
            ? `${team.name} uses ${names}. Install them to see and edit that content.`
            : `${team.name} uses ${names}. Install it to see and edit that content.`)}
      </Banner>
    </div>
  );
}
