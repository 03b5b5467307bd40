/*
 * Shows a tile without a source as an inert sample with a summary, and offers ways to connect it.
 * When editing is allowed, `suggestSource` may name a fitting source: pressing that button passes
 * its ready-made change to `change`. The other button calls `onConnect`, which leaves the choice
 * to the user, and it becomes the primary one when there is no suggestion.
 */
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { localize } from "../../../i18n/localize.ts";
import { Button } from "../../../ui/Button.tsx";
import type { AddonBlockProps, AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";
import type { ConfigChange } from "../configChanges.ts";
import { galleryItem } from "./galleryItems.ts";
import { SampleTile } from "./SampleTile.tsx";
import { suggestSource } from "./suggestSource.ts";

interface ConnectOfferProps {
  config: ModuleConfig;
  context: AddonContext;
  notes: WorkspaceSnapshot;
  record: AddonBlockProps["record"];
  readOnly: boolean;
  change(change: ConfigChange): void;
  onConnect(): void;
}

/** A tile that reads nothing yet: what it will look like, and the one press that makes it live. */
export function ConnectOffer(props: ConnectOfferProps) {
  const { config, context, notes, record, readOnly, change, onConnect } = props;
  // A reader can't connect anything, so no source is looked for.
  const suggestion = readOnly ? undefined : suggestSource(config, notes, record);
  // The sentence is translated before the name goes in, so that a name of the user's own stays as
  // it is. The name is given by a function because `replace` would read signs such as `$&` in a
  // plain string as patterns.
  return (
    <>
      <div className="tile-sample" inert aria-hidden="true">
        <SampleTile config={config} context={context} />
      </div>
      <p className="tile-summary">{galleryItem(context, config.module)?.summary}</p>
      {!readOnly && (
        <div className="tile-ways">
          {suggestion && (
            <Button variant="primary" translate="no" onClick={() => change(suggestion.connect)}>
              {localize(strings.suggestion("{0}")).replace("{0}", () =>
                suggestion.isOwnName ? suggestion.name : localize(suggestion.name),
              )}
            </Button>
          )}
          <Button variant={suggestion ? "quiet" : "primary"} onClick={onConnect}>
            {suggestion ? `${strings.connect}…` : strings.connect}
          </Button>
        </div>
      )}
    </>
  );
}
