import { lazyCode } from "../../../ui/lazyPart.tsx";
import { takeTypingAhead } from "../../../ui/typingAhead.ts";
import type { Screen } from "../screenContext.ts";
import { type NavigationActions, navigationActions } from "./navigationActions.ts";
import { type PageActions, pageActions } from "./pageActions.ts";
import type { TemplateActions } from "./templateActions.ts";
import { workspaceActions } from "./workspaceActions.ts";
import { zenActions } from "./zenActions.ts";

export interface ScreenOptions {
  /** Whose private notes these are, on all devices; undefined in a team, where no daily notes exist. */
  owner: string | undefined;
  /** By this name other windows open the same workspace. */
  workspaceId: string;
}

export type ScreenActions = NavigationActions &
  PageActions &
  TemplateActions &
  ReturnType<typeof workspaceActions> &
  ReturnType<typeof zenActions>;

/** By then a page just opened has taken the focus. */
const focusTime = 100;

const templates = lazyCode(() => import("./templateActions.ts"), { isUrgent: true });
const templateActionNames: Record<keyof TemplateActions, true> = {
  openDailyNote: true,
  chooseDailyTemplate: true,
  useForDaily: true,
  createTemplate: true,
  saveAsTemplate: true,
  addSharedTemplate: true,
  useForRows: true,
  applyTemplate: true,
};

/** The actions of templates, whose code comes with the first of them or ahead of it. */
function lateTemplateActions(
  screen: Screen,
  navigation: NavigationActions,
  { owner }: ScreenOptions,
): TemplateActions {
  const names = Object.keys(templateActionNames) as (keyof TemplateActions)[];
  const actions = names.map((name) => {
    const act = (...given: never[]) => {
      const run = ({ templateActions }: NonNullable<typeof templates.part>) => {
        const action: (...given: never[]) => void = templateActions(screen, navigation, owner)[name];
        action(...given);
      };
      // What is typed next belongs on the page that opens.
      if (templates.part) return run(templates.part);
      const typing = takeTypingAhead();
      const refuse = () => screen.showToast("This part could not be shown.", "error");
      void templates
        .fetch()
        .then((code) => {
          typing.arrive();
          run(code);
        }, refuse)
        .finally(() => setTimeout(typing.end, focusTime));
    };
    return [name, act];
  });
  return Object.fromEntries(actions);
}

/** Everything that sidebar, page, palette and keys can ask of the screen. */
export function createScreenActions(screen: Screen, options: ScreenOptions): ScreenActions {
  const navigation = navigationActions(screen, options.workspaceId);
  return {
    ...navigation,
    ...pageActions(screen, navigation),
    ...lateTemplateActions(screen, navigation, options),
    ...workspaceActions(screen, navigation),
    ...zenActions(screen, navigation),
  };
}
