/*
 * Chooses what a study space block shows: a hint where it has no page of its own, a choice of
 * kinds while its data cannot be read, and otherwise the overview. It also turns the changes that
 * the parts below ask for into patches of the block.
 */
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { useTicker } from "../../api/useTicker.ts";
import { newSpaceData, readSpaceData, type SpaceKind, type StudySpaceData } from "../cards/spaceData.ts";
import { spaceBlockText } from "../review/createSpace.ts";
import { SpaceKindPicker } from "../review/SpaceKindPicker.tsx";
import { SpaceOverview } from "./SpaceOverview.tsx";
import "./space.css";

interface StudySpaceBlockProps extends AddonBlockProps {
  context: AddonContext;
}

/** Turns its page into a study space, and shows how that stands. */
export function StudySpaceBlock({
  block,
  pageId,
  record,
  readOnly,
  onChange,
  context,
}: StudySpaceBlockProps) {
  // The minute ticker draws the block again as time passes, so what is due stays current on an
  // open page.
  const now = useTicker("minute").getTime();
  if (!pageId || record) {
    return <p className="study-space study-quiet">A study space works on its own page.</p>;
  }
  const data = readSpaceData(block.data);
  if (!data) {
    const begin = (kind: SpaceKind) => onChange({ data: newSpaceData(kind), text: spaceBlockText });
    return (
      <div className="study-space">
        <h3>What are you learning here?</h3>
        {readOnly ? <p className="study-quiet">Not set up yet.</p> : <SpaceKindPicker onPick={begin} />}
      </div>
    );
  }
  // `part` works on the latest data of the block, not on that of this render, which serves only
  // when the latest cannot be read.
  const change = (part: (data: StudySpaceData) => StudySpaceData) =>
    onChange((latest) => ({ data: part(readSpaceData(latest.data) ?? data) }));
  return (
    <SpaceOverview
      context={context}
      place={{ pageId, blockId: block.id }}
      data={data}
      now={now}
      readOnly={readOnly}
      onChange={change}
    />
  );
}
