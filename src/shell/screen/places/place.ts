/** A page of the open workspace; without an id while there is none. */
export interface PagePlace {
  kind: "page";
  pageId: string;
}

/** A page that another workspace shares with the person. */
export interface SharedPlace {
  kind: "shared";
  teamId: string;
  pageId: string;
}

/** A view of an add-on. It stands in front of the page of its tab until it is closed or a page is opened there. */
export interface ViewPlace {
  kind: "view";
  /** "<add-on>:<name>" */
  key: string;
  /** Whatever the view was opened with. */
  params?: unknown;
}

export type AnyPage = PagePlace | SharedPlace;
/** What stands in front of the page of its tab. */
export type FrontPlace = ViewPlace;

/** What a person can look at; `placeKinds.ts` says what each kind needs. */
export type Place = AnyPage | FrontPlace;

export type PlaceOf<Kind extends Place["kind"]> = Extract<Place, { kind: Kind }>;

export const ownPage = (pageId: string): PagePlace => ({ kind: "page", pageId });

export function isSamePage(a: AnyPage | undefined, b: AnyPage | undefined): boolean {
  const teamOf = (page: AnyPage | undefined) => (page?.kind === "shared" ? page.teamId : undefined);
  return a?.pageId === b?.pageId && teamOf(a) === teamOf(b);
}
