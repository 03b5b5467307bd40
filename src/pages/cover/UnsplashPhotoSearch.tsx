/*
 * Searches Unsplash as the person types and offers the results as covers. The search state of
 * query and page drives everything: each new object there runs the effect, which cancels the
 * request before it and loads again. Typing, Load more and Try again therefore only set search and
 * never fetch by themselves.
 */
import { useEffect, useState } from "react";
import type { MediaRef } from "../../model/records.ts";
import { hasServer } from "../../platform/serverAddress.ts";
import { Button } from "../../ui/Button.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { photoCover } from "./coverValues.ts";
import { type FoundPhoto, reportPhotoUse, searchPhotos } from "./photoSearch.ts";

/**
 * In milliseconds.
 */
const typingPause = 350;

interface SearchState {
  photos: FoundPhoto[];
  more: boolean;
  isLoading: boolean;
  error: string;
}

/** Finds photos for covers through the product's server. */
export function UnsplashPhotoSearch({
  selected,
  onPick,
}: {
  selected?: MediaRef;
  onPick(cover: MediaRef): void;
}) {
  // Query and page change together, so that typing can never ask for page 3 of a new query. Try
  // again sets a copy with the same values, which is enough to run the effect again.
  const [search, setSearch] = useState({ query: "", page: 1 });
  // Loading is true from the start, so "No photos found." does not flash up before the first
  // answer.
  const [{ photos, more, isLoading, error }, setState] = useState<SearchState>({
    photos: [],
    more: false,
    isLoading: true,
    error: "",
  });
  const canSearch = hasServer();

  useEffect(() => {
    if (!canSearch) return;
    const { query, page } = search;
    const request = new AbortController();
    // The photos found so far stay on screen while more are loaded.
    setState((last) => ({ ...last, isLoading: true, error: "" }));
    const load = async () => {
      try {
        const found = await searchPhotos(query, page, request.signal);
        // An answer to a former query may still arrive after its request was aborted, and must not
        // replace the newer results.
        if (request.signal.aborted) return;
        // Page 1 replaces the list and later pages are added to it: 20 photos followed by a second
        // page of 20 make 40.
        setState((last) => ({
          photos: page === 1 ? found.photos : [...last.photos, ...found.photos],
          more: found.more,
          isLoading: false,
          error: "",
        }));
      } catch (failure) {
        if (request.signal.aborted) return;
        const message = failure instanceof Error ? failure.message : "Could not load photos.";
        setState((last) => ({ ...last, isLoading: false, error: message }));
      }
    };
    // Each key press starts again at page 1, so only a pause of 350 ms sends a request. Load more
    // asks for a later page and goes at once.
    const timer = setTimeout(load, page === 1 ? typingPause : 0);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [search, canSearch]);

  // photoCover puts the credit behind a "#", so that part is cut off before the comparison with
  // the plain address of a photo.
  const current = selected?.split("#")[0];
  const problem = canSearch ? error : "Unsplash needs a connection to the Ruvel server.";
  return (
    <div className="photo-search">
      <TextField
        type="search"
        data-autofocus
        placeholder="Search Unsplash…"
        aria-label="Search Unsplash photos"
        value={search.query}
        onChange={(event) => setSearch({ query: event.target.value, page: 1 })}
      />
      {problem && (
        <p className="cover-error" role="alert">
          {problem}
        </p>
      )}
      <div role="status">
        {!problem && !isLoading && photos.length === 0 && <p className="cover-source">No photos found.</p>}
      </div>
      <div className="cover-grid photos">
        {photos.map((photo) => (
          <figure key={photo.id}>
            <button
              type="button"
              aria-label={`Use photo by ${photo.name}`}
              aria-pressed={current === photo.full}
              onClick={() => {
                onPick(photoCover(photo));
                reportPhotoUse(photo);
              }}
            >
              <img src={photo.thumb} alt="" loading="lazy" draggable={false} />
            </button>
            <figcaption>
              <a href={photo.profile} target="_blank" rel="noopener noreferrer">
                {`by ${photo.name}`}
              </a>
            </figcaption>
          </figure>
        ))}
      </div>
      {canSearch && isLoading && <p className="cover-source">Loading…</p>}
      {!problem && !isLoading && more && (
        <Button onClick={() => setSearch({ ...search, page: search.page + 1 })}>Load more</Button>
      )}
      {error && photos.length > 0 && <Button onClick={() => setSearch({ ...search })}>Try again</Button>}
    </div>
  );
}
