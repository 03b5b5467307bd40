import type { Screen } from "../screenContext.ts";
import { type NavigationActions, navigationActions } from "./navigationActions.ts";
import { type PageActions, pageActions } from "./pageActions.ts";
import { type TemplateActions, templateActions } from "./templateActions.ts";
import { workspaceActions } from "./workspaceActions.ts";

export interface ScreenOptions {
  /** Daily notes exist in private workspaces only. */
  isTeam: boolean;
}

export type ScreenActions = NavigationActions &
  PageActions &
  TemplateActions &
  ReturnType<typeof workspaceActions>;

/** Everything that sidebar, page, palette and keys can ask of the screen. */
export function createScreenActions(screen: Screen, { isTeam }: ScreenOptions): ScreenActions {
  const navigation = navigationActions(screen);
  const pages = pageActions(screen, navigation);
  return {
    ...navigation,
    ...pages,
    ...templateActions(screen, navigation, isTeam),
    ...workspaceActions(screen),
  };
}
