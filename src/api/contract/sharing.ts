import type { Page } from "../../model/records.ts";
import type { Doc, Id, Member, Ms } from "./records.ts";

/* What leaves a workspace: single pages shared with people, sites for everybody, calendars, photos for covers. */

export type ShareRole = "view" | "comment" | "edit";

/** The link of one page. */
export interface Share {
  url: string;
  role: ShareRole;
  /** When the copy that readers see was sent. */
  updatedAt: Ms;
  /** From before links named their notes: it may lead to a page on another device. */
  isOlder?: true;
}

/**
 * What became of a published page of private notes, which only a device can tell: everybody may read it, it is
 * locked or in the trash, or it was deleted for good.
 */
export const pageFates = ["open", "closed", "gone"] as const;
export type PageFate = (typeof pageFates)[number];

/** Somebody outside the workspace who may open one of its pages. */
export interface PagePerson {
  email: string;
  /** Empty while nobody has signed up with the address. */
  name: string;
  role: ShareRole;
  /** Came by the link, and holds what the link gives. */
  viaLink: boolean;
}

/** A page shared with the signed-in person, as their list shows it. */
export interface SharedEntry {
  teamId: Id;
  teamName: string;
  pageId: Id;
  title: string;
  icon: string;
}

export type PersonName = Pick<Member, "id" | "name">;

export interface SharedPageRecord {
  page: Page;
  /** Grows with every change, whoever made it. */
  version: number;
  teamName: string;
  role: ShareRole;
  /** Whom the page names by their ids. */
  people?: readonly PersonName[];
  /** As in `Doc`: by them a device whose answer was lost knows its own words again. */
  pushes?: Doc["pushes"];
}

export type SharedSave =
  | { status: "ok"; version: number }
  | ({ status: "conflict" } & Pick<SharedPageRecord, "version" | "page" | "pushes">);

/** A page made ready for readers without an account. The server trusts none of it. */
export interface PublishedPage {
  id: Id;
  title: string;
  /** Text, or a picture as a `data:` address. */
  icon: string;
  /** A picture's address, a gradient or a colour; empty for none. */
  cover: string;
  coverPosition?: Page["coverPosition"];
  fullWidth: boolean;
  /** The picture for link previews: a JPEG as a `data:` address, or empty. */
  preview: string;
  html: string;
}

export interface SiteLook {
  theme: "auto" | "light" | "dark";
  font: "sans" | "serif" | "rounded" | "mono";
  size: "small" | "medium" | "large";
  align: "start" | "center" | "end";
  buttonShape: "rounded" | "pill" | "square";
  buttonStyle: "filled" | "outline";
  /** "#rrggbb"; empty for the green of Ruvel. */
  accent: string;
}

export interface Site {
  slug: string;
  url: string;
  updatedAt: Ms;
  rootPageId: Id;
  title: string;
  look: SiteLook;
}

export type PublishedSite = Pick<Site, "slug" | "url" | "updatedAt">;

/** The answer to pages after which more come; the request with the next ones carries it. */
export interface BegunSite {
  draft: string;
}

/** A photo that anybody may use as a cover, with its photographer. */
export interface StockPhoto {
  id: string;
  full: string;
  thumb: string;
  name: string;
  profile: string;
  /** Where its use is reported. */
  download: string;
}

export interface PhotoAnswer {
  photos: StockPhoto[];
  more: boolean;
}
