/*
 * Draws one tile from its configuration and the workspace, and holds which of its panels is open.
 * The clock's ticks and the gathered snapshots feed `useModuleAnswer`, whose answer `draw` turns
 * into an offer to connect, a line about a problem, or the figure itself. Edits go the other way:
 * settings and offer both call `change`, which rewrites the latest block through `onChange`. The
 * menu and the connect panel share one state, so only one of them is open at a time.
 */
import { Ellipsis } from "lucide-react";
import { useRef, useState } from "react";
import type { ModuleConfig, ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { moduleSourceTitle } from "../../../database/engine/modules/sources/sourceTitle.ts";
import { localize } from "../../../i18n/localize.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { useTicker } from "../../api/useTicker.ts";
import { tickerPrecision } from "../art/tickerPrecision.ts";
import type { ConfigChange } from "../configChanges.ts";
import { moduleRenderers } from "../figures/moduleRenderers.ts";
import { ConnectOffer } from "./ConnectOffer.tsx";
import { changedBlock } from "./changedBlock.ts";
import { kindLabel } from "./galleryItems.ts";
import { openSource } from "./openSource.ts";
import { ProblemLine } from "./ProblemLine.tsx";
import { type AnsweredModule, useModuleAnswer } from "./useModuleAnswer.ts";

const SettingsOver = lazyPart(() => import("../connect/SettingsOver.tsx").then((file) => file.SettingsOver));

/** In milliseconds: how long changes of the workspace are gathered. */
const newsPeriod = 150;

/** In pixels: the room that tiles most likely need, until it is known. */
const usualHeights: Readonly<Record<ModuleKind, number>> = {
  countdown: 76,
  number: 62,
  progress: 52,
  agenda: 120,
  clock: 92,
  timeline: 118,
  habits: 146,
  breakdown: 112,
  spotlight: 54,
  launcher: 62,
};

interface LiveModuleProps extends Pick<AddonBlockProps, "record" | "readOnly" | "onChange" | "files"> {
  blockId: string;
  config: ModuleConfig;
  context: AddonContext;
}

/** A tile that follows the workspace, with its menu and its settings. */
export function LiveModule(props: LiveModuleProps) {
  const { blockId, config, context, record, readOnly, onChange, files } = props;
  const tile = useRef<HTMLDivElement>(null);
  const options = useRef<HTMLButtonElement>(null);
  // `menu` hangs on the options button, `connect` on the tile itself.
  const [opened, setOpened] = useState<"menu" | "connect" | null>(null);
  // Kinds that tell the time ask for a tick by the minute, the others by the day.
  const now = useTicker(tickerPrecision(config.module));
  const notes = useSnapshot(context, newsPeriod);
  const answered = useModuleAnswer({ config, notes, now, blockId, record });

  const kind = kindLabel(context, config.module);
  // An empty title counts as none. Next comes the source's title, which needs the snapshot, and
  // then the name of the kind.
  const label = config.title || (notes && moduleSourceTitle(config, notes)) || localize(kind);
  // The edit is applied to the block as it is when the change is made, so it doesn't write back
  // older data from this render.
  const change = (edit: ConfigChange) => onChange((latest) => changedBlock(latest, edit, context));
  const connect = () => setOpened("connect");

  // The figure is drawn with the configuration that came with the answer, not the one in the
  // props, so that result and configuration belong together.
  const draw = ({ config: data, result, problem }: AnsweredModule) => {
    // The offer needs the snapshot to suggest a source. Without it, even an unconnected tile gets
    // the problem line below, so this check has to come first.
    if (problem?.kind === "unconnected" && notes)
      return <ConnectOffer {...{ config, context, notes, record, readOnly, change }} onConnect={connect} />;
    // On a read-only block the line gets no way to mend the problem, since that would open the
    // settings.
    if (problem) return <ProblemLine problem={problem} onMend={readOnly ? undefined : connect} />;
    const Tile = moduleRenderers[data.module];
    return (
      result && (
        <Tile
          {...{ result, data, now, label }}
          open={(item) => openSource(context, data, notes, item)}
          openPage={(pageId) => context.navigate(pageId)}
          openRecord={({ pageId, databaseId, rowId }) =>
            context.navigate(pageId, { blockId: databaseId, rowId })
          }
          resolveImage={files.toDataUrl}
        />
      )
    );
  };
  // The outer `div` stays while its content changes, so the connect panel keeps its anchor. Until
  // an answer is there, an empty box of the kind's usual height holds the place and spares the
  // page a jump; a countdown reserves 76 pixels. The settings also wait for the snapshot, and they
  // vanish when the block becomes read-only, even if `opened` is still set.
  return (
    <>
      <div ref={tile} data-tip={answered?.note && strings.viewRemoved}>
        {answered ? (
          draw(answered)
        ) : (
          <div className="tile-awaited" style={{ blockSize: usualHeights[config.module] }} />
        )}
      </div>
      {!readOnly && (
        <IconButton
          ref={options}
          className="tile-options"
          icon={Ellipsis}
          label="Module options"
          aria-haspopup="menu"
          aria-expanded={opened !== null}
          onClick={() => setOpened(opened ? null : "menu")}
        />
      )}
      {opened && notes && !readOnly && (
        <SettingsOver
          {...{ opened, config, context, notes, record, label, change }}
          anchorRef={opened === "menu" ? options : tile}
          onConnect={connect}
          onClose={() => setOpened(null)}
        />
      )}
    </>
  );
}
