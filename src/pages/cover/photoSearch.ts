import { serverBaseUrl } from "../../platform/serverAddress.ts";

export interface FoundPhoto {
  id: string;
  /** The picture that becomes the cover. */
  full: string;
  thumb: string;
  name: string;
  profile: string;
  /** The address to which the service wants uses reported. */
  download: string;
}

export interface PhotoPage {
  photos: FoundPhoto[];
  more: boolean;
}

/** One page of photos; rejects with a sentence that can be shown. */
export async function searchPhotos(query: string, page: number, signal: AbortSignal): Promise<PhotoPage> {
  const address = `${serverBaseUrl()}/api/unsplash/search?query=${encodeURIComponent(query.trim())}&page=${page}`;
  const response = await fetch(address, { signal }).catch((error: unknown) => {
    throw signal.aborted ? error : new Error("Could not reach the server. Check your connection.");
  });
  const body: unknown = await response.json().catch(() => ({}));
  const answer = (typeof body === "object" && body !== null ? body : {}) as Partial<PhotoPage> & {
    error?: string;
  };
  if (!response.ok) throw new Error(answer.error || "Could not load photos.");
  return { photos: answer.photos ?? [], more: answer.more === true };
}

/** Tells the service that a photo is used; nobody waits for it. */
export function reportPhotoUse(photo: FoundPhoto): void {
  fetch(`${serverBaseUrl()}/api/unsplash/download`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ location: photo.download }),
  }).catch(() => {});
}
