import { lazyPart } from "../../ui/lazyPart.tsx";
import type { Activate } from "../api/addonApi.ts";
import { scheduleHighlightReminders } from "./highlights/scheduleHighlightReminders.ts";
import type { StudyParams } from "./review/StudyView.tsx";
import { watchFocusSessions } from "./space/watchFocusSessions.ts";

const StudyView = lazyPart(() => import("./review/StudyView.tsx").then((file) => file.StudyView));
const StudySpaceBlock = lazyPart(() =>
  import("./space/StudySpaceBlock.tsx").then((file) => file.StudySpaceBlock),
);
const HighlightsBlock = lazyPart(() =>
  import("./highlights/HighlightsBlock.tsx").then((file) => file.HighlightsBlock),
);

/** Turns notes into cards that come back before they are forgotten. What draws them comes when it is first shown. */
const activateStudy: Activate = (context) => {
  context.registerView<StudyParams>("study", {
    title: "Study",
    icon: "assets/icon.svg",
    keys: "Mod+Shift+Y",
    keywords: "study review flashcards spaced repetition learn memorize space cards",
    // biome-ignore lint/correctness/noComponentHookFactories: made once each time the add-on is turned on
    Render: (props) => <StudyView {...props} context={context} />,
  });
  context.registerBlock("space", {
    // biome-ignore lint/correctness/noComponentHookFactories: as above
    Render: (props) => <StudySpaceBlock {...props} context={context} />,
  });
  context.registerBlock("highlights", {
    // biome-ignore lint/correctness/noComponentHookFactories: as above
    Render: (props) => <HighlightsBlock {...props} context={context} />,
  });
  const ends = [watchFocusSessions(context), scheduleHighlightReminders(context)];
  return () => {
    for (const end of ends) end();
  };
};

export default activateStudy;
