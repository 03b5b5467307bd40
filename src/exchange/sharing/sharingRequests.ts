import { apiPath } from "../../api/apiClient.ts";
import { unreachable } from "../../api/apiError.ts";
import type { PushOrigin } from "../../api/contract/records.ts";
import type {
  PagePerson,
  Share,
  SharedEntry,
  SharedPageRecord,
  SharedSave,
  ShareRole,
} from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import type { Page } from "../../model/records.ts";

/** A page of another workspace. */
export interface SharedPageRef {
  teamId: string;
  pageId: string;
}

/** Where a page stands that a link is made for. */
export interface ShareOwner {
  /** A workspace that the server can read. */
  teamId?: string;
  /** Private notes (`notesName`); empty for links from before these had names. */
  spaceId?: string;
}

function sharePath(pageId: string, { teamId, spaceId }: ShareOwner): string {
  const path = apiPath`/api/shares/${pageId}`;
  if (teamId) return path + apiPath`?team=${teamId}`;
  return spaceId === undefined ? path : `${path}?space=${encodeURIComponent(spaceId)}`;
}

export async function fetchShare(
  api: ServerClient,
  pageId: string,
  owner: ShareOwner,
): Promise<Share | null> {
  const answer = await api.get(sharePath(pageId, owner));
  return (answer as { share: Share | null }).share;
}

export async function deleteShare(api: ServerClient, pageId: string, owner: ShareOwner): Promise<void> {
  await api.request("DELETE", sharePath(pageId, owner));
}

const peoplePath = (teamId: string, pageId: string) => apiPath`/api/teams/${teamId}/pages/${pageId}/people`;

export async function listPagePeople(
  api: ServerClient,
  teamId: string,
  pageId: string,
): Promise<PagePerson[]> {
  return ((await api.get(peoplePath(teamId, pageId))) as { people: PagePerson[] }).people;
}

/** Invites somebody, or changes what they may do. Answers whether an invitation went out. */
export async function setPagePerson(
  api: ServerClient,
  teamId: string,
  pageId: string,
  email: string,
  role: ShareRole,
): Promise<{ emailed: boolean }> {
  return (await api.request("PUT", peoplePath(teamId, pageId), { email, role })) as { emailed: boolean };
}

export async function removePagePerson(
  api: ServerClient,
  teamId: string,
  pageId: string,
  email: string,
): Promise<void> {
  await api.request("DELETE", peoplePath(teamId, pageId) + apiPath`/${email}`);
}

/** The sign-in page of a hotel's network answers, too: without what was asked for, the server was not reached. */
function found<Part>(part: Part | undefined): Part {
  if (part === undefined) throw unreachable();
  return part;
}

export async function listSharedPages(api: ServerClient): Promise<SharedEntry[]> {
  return found(((await api.get("/api/shared")) as { pages?: SharedEntry[] }).pages);
}

const sharedPath = ({ teamId, pageId }: SharedPageRef) => apiPath`/api/shared/${teamId}/${pageId}`;

export async function fetchSharedPage(api: ServerClient, page: SharedPageRef): Promise<SharedPageRecord> {
  const record = (await api.get(sharedPath(page))) as SharedPageRecord;
  found(record.page);
  return record;
}

export async function saveSharedPage(
  api: ServerClient,
  ref: SharedPageRef,
  page: Page,
  baseVersion: number,
  origin: PushOrigin,
): Promise<SharedSave> {
  const saved = (await api.post(sharedPath(ref), { page, baseVersion, origin })) as SharedSave;
  found(saved.status);
  return saved;
}

export async function joinShare(api: ServerClient, token: string): Promise<SharedPageRef> {
  return (await api.post(apiPath`/api/shares/${token}/join`)) as SharedPageRef;
}
