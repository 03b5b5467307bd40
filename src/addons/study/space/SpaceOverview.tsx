/*
 * Puts together the whole screen of a study space from a snapshot of the workspace and the data of
 * the space. The review queue and the list of notes are worked out once here and passed down, so
 * the headline, the figures and the notes agree. Changes to palaces and settings leave through the
 * one onChange, while starting a review and walking a palace both open the study view.
 */
import { ChevronRight } from "lucide-react";
import { findPage } from "../../../model/pageMap.ts";
import { childPages } from "../../../model/pageTree.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import type { StudySpaceData } from "../cards/spaceData.ts";
import type { StudySpaceRef } from "../cards/studySpaces.ts";
import { HowToCards } from "../review/HowToCards.tsx";
import type { StudyParams } from "../review/StudyView.tsx";
import { buildReviewQueue } from "../schedule/reviewQueue.ts";
import { screenPeriod } from "../screenPeriod.ts";
import { PalaceList } from "./PalaceList.tsx";
import { SpaceFigures } from "./SpaceFigures.tsx";
import { SpaceNotes } from "./SpaceNotes.tsx";
import { SpaceNow } from "./SpaceNow.tsx";
import { SpaceSettings } from "./SpaceSettings.tsx";

interface SpaceOverviewProps {
  context: AddonContext;
  place: Pick<StudySpaceRef, "pageId" | "blockId">;
  data: StudySpaceData;
  now: number;
  readOnly: boolean;
  onChange(change: (data: StudySpaceData) => StudySpaceData): void;
}

/** What there is to review in a space, how it went so far, its notes, palaces and settings. */
export function SpaceOverview({ context, place, data, now, readOnly, onChange }: SpaceOverviewProps) {
  // The hook has to stay above the early return, since React needs the same hooks in each render.
  const snapshot = useSnapshot(context, screenPeriod);
  const page = findPage(snapshot?.workspace.pages ?? {}, place.pageId);
  // Until there is a snapshot, or when the page cannot be found in it, an empty box stands here
  // and none of the parts below is mounted.
  if (!snapshot || !page) return <div className="study-space" />;
  const { workspace, notesUnlocked } = snapshot;
  // Title and icon are read from the page in the snapshot, so `place` needs only the two ids and a
  // renamed page shows its new title here.
  const space: StudySpaceRef = { ...place, title: page.title || "Untitled", icon: page.icon, data };
  const queue = buildReviewQueue(workspace, space, now, notesUnlocked);
  // The map may hold no entry for this page; the list of notes is then empty.
  const notes = childPages(workspace.pages).get(place.pageId) ?? [];
  // Without params the spread adds nothing and the view gets only the page and the block. A walk
  // adds the id of its palace.
  const review = (params?: Pick<StudyParams, "palace">) =>
    context.openView("study", { page: place.pageId, block: place.blockId, ...params } satisfies StudyParams);
  return (
    <div className="study-space">
      <SpaceNow
        context={context}
        space={space}
        queue={queue}
        notes={notes}
        now={now}
        onStart={() => review()}
      />
      <SpaceFigures data={data} queue={queue} now={now} />
      <SpaceNotes context={context} space={space} notes={notes} readOnly={readOnly} />
      <PalaceList
        data={data}
        readOnly={readOnly}
        onChange={onChange}
        onWalk={({ id }) => review({ palace: id })}
      />
      {queue.total === 0 ? (
        <HowToCards />
      ) : (
        <details data-navigates>
          <summary>
            <ChevronRight size={14} className="points-along" aria-hidden="true" />
            How to make cards
          </summary>
          <HowToCards />
        </details>
      )}
      {!readOnly && (
        <details>
          <summary>
            <ChevronRight size={14} className="points-along" aria-hidden="true" />
            Settings
          </summary>
          <SpaceSettings data={data} onChange={onChange} />
        </details>
      )}
    </div>
  );
}
