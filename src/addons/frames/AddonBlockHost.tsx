import { TriangleAlert } from "lucide-react";
import {
  type CSSProperties,
  type KeyboardEvent,
  type SyntheticEvent,
  use,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { openLink } from "../../api/links.ts";
import type { AddonBlock } from "../../model/records.ts";
import type { BlockKindProps } from "../../seams/blockProps.ts";
import { useBlockPlace } from "../../seams/workspaceContexts.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";
import { ArrivalsContext } from "../../ui/arrivals.ts";
import { Button } from "../../ui/Button.tsx";
import { endFirstScreen } from "../../ui/lazyPart.tsx";
import { eventCombos } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import { shortcutTable } from "../../ui/shortcuts/shortcutTable.ts";
import type { AddonBlockPatch, AddonBlockProps, AddonFiles } from "../api/addonApi.ts";
import {
  areAddonsKnown,
  getAddonBlockKind,
  getAddonManifest,
  listAddonViews,
  useAddonState,
} from "../host/addonState.ts";
import { loadAddon } from "../host/loadAddon.ts";
import { patchAddonBlock } from "../host/patchAddonBlock.ts";
import { readReference } from "../host/readReference.ts";
import { AddonFault } from "./AddonFault.tsx";
import { AddonMissingPlaceholder } from "./AddonMissingPlaceholder.tsx";
import { followHeight, lastHeight } from "./lastHeights.ts";
import { useAddonTheme } from "./useAddonTheme.ts";
import "./addonFrames.css";

/** What happens in an add-on's surface is for the add-on, and never for the editor around it. */
const ownEvents = {
  onPointerDown: stop,
  onMouseDown: stop,
  onKeyUp: stop,
  onPaste: stop,
  onCopy: stop,
  onCut: stop,
  onDragStart: stop,
  onDrop: stop,
  onDragOver: stop,
  onContextMenu: stop,
} as const;

function stop(event: SyntheticEvent): void {
  // Only for what React draws around it: add-ons may listen on the document, as for the clipboard.
  event.isPropagationStopped = () => true;
}

/** These are never for an add-on. */
const passedKeys = ["search", "zen", "closeTab"] as const;
const workspaceKeys = shortcutTable.filter(({ scope }) => scope === undefined).map(({ id }) => id);

/**
 * Keys that mean something in the whole workspace, where the add-on had no use for them. In its fields they belong to the
 * text: undoing there must not undo the page.
 */
function isForWorkspace({ nativeEvent, target }: KeyboardEvent): boolean {
  if (passedKeys.some((id) => matchesShortcut(nativeEvent, id))) return true;
  const isField =
    target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea, select"));
  if (nativeEvent.defaultPrevented || isField) return false;
  const pressed = eventCombos(nativeEvent).map((keys) => keys.toLowerCase());
  return (
    workspaceKeys.some((id) => matchesShortcut(nativeEvent, id)) ||
    listAddonViews().some(({ keys }) => keys && pressed.includes(keys.toLowerCase()))
  );
}

function filesOf(store: TeamFileStore | null): AddonFiles {
  return {
    upload: (file) => (store ? store.upload(file) : readAsDataUrl(file)),
    toDataUrl: (reference) => readReference(reference, store),
  };
}

/** Lets the frame show what went wrong outside of drawing. */
function Fault({ error }: { error: Error }): never {
  throw error;
}

type AddonBlockHostProps = Pick<BlockKindProps<AddonBlock>, "block" | "onUpdate" | "pageId"> & {
  /** Whatever the page allows. */
  isReadOnly?: boolean;
};

/** The frame around one block of an add-on. */
export function AddonBlockHost({ block, onUpdate, pageId = "", isReadOnly = false }: AddonBlockHostProps) {
  const state = useAddonState();
  const { addon, kind } = block;
  const isEnabled = state.installed[addon]?.enabled === true;
  const loadStatus = state.status[addon];
  useEffect(() => {
    if (isEnabled && !loadStatus) void loadAddon(addon);
  }, [addon, isEnabled, loadStatus]);
  const arrivals = use(ArrivalsContext);
  const isComing = !areAddonsKnown(state) || (isEnabled && (!loadStatus || loadStatus === "loading"));
  const [height] = useState(() => lastHeight(block.id));
  const isAwaited = isComing && height === undefined;
  useLayoutEffect(() => (isAwaited ? arrivals?.wait() : undefined), [arrivals, isAwaited]);
  useEffect(endFirstScreen, []);

  const frame = useRef<HTMLDivElement>(null);
  const [isLocked, setLocked] = useState(false);
  const wasOpen = useRef(false);
  // The page says so by a class; this frame is drawn with every change of the page's lock.
  useLayoutEffect(() => {
    const isIn = frame.current?.closest(".page-locked") != null;
    wasOpen.current ||= !isIn;
    setLocked(isIn);
  });

  const store = useFileStore();
  const [files, setFiles] = useState(() => ({ store, own: filesOf(store) }));
  if (files.store !== store) setFiles({ store, own: filesOf(store) });
  const theme = useAddonTheme();
  const [expanded, setExpanded] = useState(false);
  const [fault, setFault] = useState<Error | null>(null);
  const place = useBlockPlace();
  const name = getAddonManifest(addon)?.name ?? addon;
  const Render = isEnabled ? getAddonBlockKind(addon, kind)?.Render : undefined;
  const readOnly = isReadOnly || isLocked;
  const isDrawn = Render !== undefined && !expanded;
  useEffect(
    () => (isDrawn && frame.current ? followHeight(frame.current, block.id) : undefined),
    [isDrawn, block.id],
  );

  const props: AddonBlockProps = {
    block,
    pageId: place?.pageId ?? pageId,
    ...(place?.databaseId && place.rowId && { record: { databaseId: place.databaseId, rowId: place.rowId } }),
    readOnly,
    theme,
    // What was drawn before the page was locked may still be on its way into the block.
    onChange: (patch: AddonBlockPatch) => {
      try {
        onUpdate((now) => patchAddonBlock(now, patch), wasOpen.current ? "earlier" : undefined);
      } catch (error) {
        setFault(error as Error);
      }
    },
    files: files.own,
    expanded,
    setExpanded,
    openExternal: (address) => void openLink(address),
  };
  return (
    <div
      ref={frame}
      className={["addon-block-host", expanded && "expanded", height && "keeps-room"]
        .filter(Boolean)
        .join(" ")}
      style={{ "--last-height": `${height}px` } as CSSProperties}
      data-addon-host={addon}
      contentEditable={false}
      onKeyDown={(event) => {
        if (!isForWorkspace(event)) event.stopPropagation();
      }}
      {...ownEvents}
    >
      {Render ? (
        <AddonFault
          name={name}
          fallback={(error, retry) => (
            <div className="addon-fault" role="alert">
              <TriangleAlert size={16} />
              <span>{`${name} stopped working: ${error.message}`}</span>
              <Button
                onClick={() => {
                  setFault(null);
                  retry();
                }}
              >
                Try again
              </Button>
            </div>
          )}
        >
          {/* What the add-on itself still fetches holds up nobody whose room is kept. */}
          <ArrivalsContext value={height === undefined ? arrivals : null}>
            {fault ? <Fault error={fault} /> : <Render {...(props as AddonBlockProps<never>)} />}
          </ArrivalsContext>
        </AddonFault>
      ) : isComing && height ? (
        <div className="addon-room" />
      ) : (
        <AddonMissingPlaceholder block={block} name={name} />
      )}
    </div>
  );
}
