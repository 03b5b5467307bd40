import { mapJsonStrings } from "../../../model/media/jsonStrings.ts";
import { coverArtRef, isUnsplashUrl } from "../../../model/media/mediaRefs.ts";
import { changedPageIds, copyPageMap } from "../../../model/pageMap.ts";
import type { Workspace } from "../../../model/records.ts";
import { type CoverSlot, coverSlots } from "../../tools/coverSlots.ts";
import { BuildError } from "../../tools/tool.ts";
import type { ToolCall } from "../agentRecords.ts";

/*
 * Models give covers as links to pictures. Asking for an address tells whoever answers there what stands in it, and a
 * text in a page may have made the model write it. So the person sees each address first, and nothing is downloaded
 * before they agreed.
 */

/** The call with its covers changed; those without an answer are left out. Without covers it is the very call. */
function replaceCoverValues(call: ToolCall, change: (cover: string) => string | undefined): ToolCall {
  const isFilled = ({ holder, key }: CoverSlot) => typeof holder[key] === "string" && holder[key] !== "";
  if (!coverSlots(call.name, call.args).some(isFilled)) return call;
  const args = structuredClone(call.args);
  for (const { holder, key } of coverSlots(call.name, args).filter(isFilled)) {
    const cover = change(holder[key] as string);
    if (cover === undefined) delete holder[key];
    else holder[key] = cover;
  }
  return { ...call, args };
}

/** The covers of a call, each once. */
function coversOf(call: ToolCall): string[] {
  const covers = new Set<string>();
  replaceCoverValues(call, (cover) => {
    covers.add(cover);
    return cover;
  });
  return [...covers];
}

const needsDownload = (cover: string) => /^https?:\/\//i.test(cover) && !isUnsplashUrl(cover);

type FetchImage = (url: string) => Promise<string>;

/** The call as it can be worked out before any picture is here, and the addresses that it would ask for. */
export function withoutDownloads(
  call: ToolCall,
  fetchImage: FetchImage | undefined,
): { planned: ToolCall; links: string[] } {
  const links = coversOf(call).filter(needsDownload);
  if (links.length > 0 && !fetchImage)
    throw new BuildError(
      "Covers from links can only be downloaded in the Ruvel desktop app. Leave the cover out here.",
    );
  const standIn = coverArtRef("");
  return { planned: replaceCoverValues(call, (cover) => (needsDownload(cover) ? standIn : cover)), links };
}

/** Replaces links to pictures by the pictures. What cannot be downloaded is left out and named. */
export async function downloadCovers(
  call: ToolCall,
  links: readonly string[],
  fetchImage: FetchImage,
): Promise<{ downloaded: ToolCall; missed: string[] }> {
  const pictures = new Map<string, string>();
  const missed: string[] = [];
  for (const link of links) {
    try {
      pictures.set(link, await fetchImage(link));
    } catch (error) {
      missed.push(`No cover from ${link}: ${error instanceof Error ? error.message : String(error)}`);
    }
  }
  const downloaded = replaceCoverValues(call, (cover) =>
    needsDownload(cover) ? pictures.get(cover) : cover,
  );
  return { downloaded, missed };
}

/** Puts the pictures that a change brought among the files, and their references where the pictures stood. */
export async function storeCovers(
  call: ToolCall,
  before: Workspace,
  after: Workspace,
  storeImage: (dataUrl: string) => Promise<string>,
): Promise<Workspace> {
  const stored = new Map<string, string>();
  for (const cover of coversOf(call)) {
    if (cover.startsWith("data:")) stored.set(cover, await storeImage(cover));
  }
  if (stored.size === 0) return after;
  const pages = copyPageMap(after.pages);
  for (const id of changedPageIds(before.pages, after.pages)) {
    const page = pages[id];
    if (page) pages[id] = mapJsonStrings(page, (text) => stored.get(text) ?? text);
  }
  return { ...after, pages };
}
