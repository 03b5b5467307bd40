import { useState } from "react";
import type { AddonContext, AddonViewProps } from "../../api/addonApi.ts";
import { itemsOfWalk, type SpacePlace } from "./openReview.ts";
import { ReviewSession } from "./ReviewSession.tsx";
import { StudyHub } from "./StudyHub.tsx";

/** What the view is opened with from a page: a space, and perhaps one of its palaces. */
export interface StudyParams extends SpacePlace {
  palace?: string;
}

interface StudyViewProps extends AddonViewProps<StudyParams> {
  context: AddonContext;
}

/** Everything there is to study, or the review of one space that was asked for. */
export function StudyView({ params, close, context }: StudyViewProps) {
  if (!params?.page) return <StartOrReview context={context} />;
  return <OpenedReview key={JSON.stringify(params)} params={params} close={close} context={context} />;
}

function OpenedReview({
  params: { page, block, palace },
  close,
  context,
}: Pick<StudyViewProps, "close" | "context"> & { params: StudyParams }) {
  const [walk] = useState(() => {
    const snapshot = context.workspace.get();
    return snapshot && palace ? itemsOfWalk(snapshot, block, palace) : undefined;
  });
  return <ReviewSession context={context} only={{ page, block }} initial={walk} onDone={close} />;
}

function StartOrReview({ context }: Pick<StudyViewProps, "context">) {
  const [running, setRunning] = useState<{ only?: SpacePlace }>();
  if (!running) return <StudyHub context={context} onStart={(only) => setRunning(only ? { only } : {})} />;
  return <ReviewSession {...running} context={context} onDone={() => setRunning(undefined)} />;
}
