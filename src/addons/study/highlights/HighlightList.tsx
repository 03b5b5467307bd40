import type { AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { changeSpace, withHighlightPreference } from "../cards/spaceChanges.ts";
import type { HighlightPreference } from "../cards/spaceData.ts";
import type { Passage } from "./passages.ts";
import { highlightPreferences, todaysHighlights } from "./pickHighlights.ts";
import "./highlights.css";

interface HighlightListProps {
  context: AddonContext;
  snapshot: WorkspaceSnapshot;
  now: number;
  readOnly?: boolean;
}

/** Says how often a passage comes back; as usual when nothing is given. */
const setHighlightPreference = (
  context: AddonContext,
  { space, blockId }: Passage,
  preference?: HighlightPreference,
) => changeSpace(context, space, (data) => withHighlightPreference(data, blockId, preference));

/** The passages of the day. */
export function HighlightList({ context, snapshot, now, readOnly = false }: HighlightListProps) {
  const { workspace, notesUnlocked } = snapshot;
  const passages = todaysHighlights(workspace, now, notesUnlocked);
  const preferences = highlightPreferences(workspace);
  if (passages.length === 0) {
    return (
      <p className="study-no-lights">
        {"Highlight a passage with "}
        <code>==…==</code>
        {", or write a quote or a callout, in a space's notes. Five come back to you each day."}
      </p>
    );
  }
  return passages.map((passage) => (
    <HighlightFigure
      key={passage.id}
      context={context}
      passage={passage}
      isSeldom={preferences.get(passage.id) === "less"}
      readOnly={readOnly}
    />
  ));
}

interface HighlightFigureProps extends Pick<HighlightListProps, "context" | "readOnly"> {
  passage: Passage;
  /** It comes back less often already. */
  isSeldom: boolean;
}

function HighlightFigure({ context, passage, isSeldom, readOnly }: HighlightFigureProps) {
  const { kind, segs, space, noteTitle, pageId, blockId } = passage;
  const prefer = (preference?: HighlightPreference) => setHighlightPreference(context, passage, preference);
  return (
    <figure className="study-light" data-kind={kind}>
      <p dir="auto">
        {segs.map(({ text, gap }, at) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never change places
          gap ? <mark key={at}>{text}</mark> : <span key={at}>{text}</span>,
        )}
      </p>
      <figcaption>
        <button
          type="button"
          className="study-light-source"
          data-navigates
          onClick={() => context.navigate(pageId, { blockId })}
        >
          <span dir="auto" data-empty-title="">
            {space.title}
          </span>
          {" › "}
          <span dir="auto" data-empty-title="">
            {noteTitle}
          </span>
        </button>
        {!readOnly && (
          <>
            <button type="button" onClick={() => prefer(isSeldom ? undefined : "less")}>
              {isSeldom ? "Show as usual" : "Less often"}
            </button>
            <button type="button" onClick={() => prefer("hide")}>
              Hide
            </button>
          </>
        )}
      </figcaption>
    </figure>
  );
}
