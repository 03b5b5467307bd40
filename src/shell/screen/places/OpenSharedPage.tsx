import { SharedPageView } from "../../../exchange/sharing/SharedPageView.tsx";
import { tellOfLoss } from "../actions/offerUndo.ts";
import { useScreen } from "../screenContext.ts";
import type { SharedPlace } from "./place.ts";
import type { PlaceProps } from "./placeKind.ts";

/** A page of another workspace, which tells of deletions like the person's own pages. */
export function OpenSharedPage({ place, ...props }: PlaceProps<SharedPlace>) {
  const { memory, showToast, historyRef } = useScreen();
  return (
    <SharedPageView
      shared={place}
      historyRef={historyRef}
      onEdited={(session, before, after) =>
        tellOfLoss({ store: session, memory, showToast }, before, after, [])
      }
      {...props}
    />
  );
}
