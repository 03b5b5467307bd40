/*
 * Shows a dialog that puts a page and its subpages on the web, updates or moves the site, and
 * takes it down. A look-up searches for a site whose root is this page and fills in its address
 * and look; until there is an answer, publishing is disabled. Publishing and unpublishing both go
 * through run, which also supplies the busy state and the error, and they write their result back
 * into site. Buttons, notes and fields are derived from site and from whether the page is locked.
 */
import { useState } from "react";
import type { Site, SiteLook } from "../../api/contract/sharing.ts";
import { useRequest } from "../../cloud/account/useRequest.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page } from "../../model/records.ts";
import { editedAgo } from "../../pages/menu/editedAgo.ts";
import { copyText } from "../../platform/clipboard.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { useLookUp } from "../useLookUp.ts";
import { hiddenRowsNote, publishesHiddenRows } from "./hiddenRows.ts";
import { type PublishOptions, publishablePages } from "./publishedPages.ts";
import { SiteLookEditor } from "./SiteLookEditor.tsx";
import { defaultSiteLook, listSites, publishSite, unpublishSite } from "./sites.ts";
import "./publishDialog.css";

/**
 * The part of a site that the dialog needs, so that the results of the look-up and of publishing
 * fit the same state.
 */
type OpenSite = Pick<Site, "slug" | "url" | "updatedAt">;

interface PublishDialogProps extends Pick<PublishOptions, "pages" | "trash" | "fetchPicture"> {
  page: Page;
  onClose(): void;
}

const longestSlug = 60;

/** Makes a small website of a page and all below it. */
export function PublishDialog({ page, pages, trash, fetchPicture, onClose }: PublishDialogProps) {
  /** Undefined while it is not known. */
  const [site, setSite] = useState<OpenSite | null>();
  // The text of the address field. It may begin or end with a hyphen, which wantedSlug removes.
  const [slug, setSlug] = useState("");
  // The function itself is handed over, so React calls it for the initial state only and not on
  // each render.
  const [look, setLook] = useState<SiteLook>(defaultSiteLook);
  const [isCopied, setCopied] = useState(false);
  const { busy, error, setError, run } = useRequest();

  const isUnknown = useLookUp(async () => {
    const found = (await listSites()).find(({ rootPageId }) => rootPageId === page.id);
    // No match has to become null. Left undefined, it would read as not yet known, and Publish
    // would stay disabled for a page that was never published.
    setSite(found ?? null);
    if (found) {
      setSlug(found.slug);
      // A site may have no look stored, in which case the editor starts from the default.
      setLook(found.look ?? defaultSiteLook());
    }
  }, setError);

  // Contains the page itself, which is why the number of subpages shown below is one less, and
  // never under zero.
  const chosen = publishablePages(pages, page.id);
  const isLocked = isPasswordLocked(pages, page);
  // Hyphens at the ends are cut here and not in the field, because someone typing "my-page" passes
  // through "my-" on the way.
  const wantedSlug = slug.replace(/^-+|-+$/g, "");
  // An emptied field does not count as a move, and neither does a hyphen added at the end, since
  // the cleaned address is compared.
  const isMoving = site != null && wantedSlug !== "" && wantedSlug !== site.slug;
  const publish = () =>
    run(async () => {
      const published = await publishSite({
        pages,
        trash,
        rootPageId: page.id,
        fetchPicture,
        slug: wantedSlug,
        look,
      });
      // Reached only if publishing succeeded; after a failure the former site and the typed
      // address stay. Taking over the published address makes isMoving false again, and "Copied"
      // is withdrawn because the link may be a new one.
      setSite(published);
      setSlug(published.slug);
      setCopied(false);
    });
  // Uses the address of the site that is open, not the text in the field, which may have been
  // edited since. That text and the look are kept, so the page can be published again with them.
  const unpublish = (open: OpenSite) =>
    run(async () => {
      await unpublishSite(open.slug);
      setSite(null);
    });

  // A locked page loses the address and look fields and cannot be published, but a site that is
  // already open can still be taken down. The address field lowers the case first and then turns
  // each run of other characters into one hyphen: "Café Bar" becomes "caf-bar", and "My Page!"
  // becomes "my-page-", which is sent as "my-page".
  return (
    <Dialog
      kicker="Publish to web"
      title={page.title || "Untitled"}
      hasOwnTitle={page.title !== ""}
      onClose={onClose}
      width={540}
      footer={
        <>
          {site && (
            <>
              <Button variant="quiet" disabled={busy} onClick={() => unpublish(site)}>
                Unpublish
              </Button>
              <Button onClick={async () => setCopied(await copyText(site.url))}>
                {isCopied ? "Copied" : "Copy link"}
              </Button>
            </>
          )}
          <Button variant="primary" busy={busy} disabled={site === undefined || isLocked} onClick={publish}>
            {busy ? "Working…" : site ? (isMoving ? "Change address" : "Update site") : "Publish"}
          </Button>
        </>
      }
    >
      {isUnknown ? (
        <p className="form-note">Ruvel can't tell now whether this page is on the web.</p>
      ) : isLocked ? (
        <p className="form-note">
          This page is password-locked. Until the lock is removed, nobody can read it on the web.
        </p>
      ) : (
        <SiteState site={site} subpages={Math.max(0, chosen.length - 1)} />
      )}
      {publishesHiddenRows(chosen, pages) && <p className="form-note">{hiddenRowsNote}</p>}
      {site !== undefined && !isLocked && (
        <>
          <TextField
            label="Address"
            dir="ltr"
            spellCheck={false}
            autoComplete="off"
            maxLength={longestSlug}
            // Addresses are Latin.
            placeholder={/[a-z0-9]/i.test(page.title) ? "Made from the page title" : "Chosen for you"}
            value={slug}
            onChange={(event) => setSlug(event.target.value.toLowerCase().replace(/[^a-z0-9-]+/g, "-"))}
          />
          <p className="form-note">
            <span dir="ltr" translate="no">{`/s/${slug || "…"}/`}</span>
            {isMoving && (
              <>
                {" · "}
                <span>The old link will stop working.</span>
              </>
            )}
          </p>
          <SiteLookEditor look={look} onChange={setLook} />
        </>
      )}
      {error && (
        <p role="alert" className="form-error">
          {error}
        </p>
      )}
    </Dialog>
  );
}

function SiteState({ site, subpages }: { site: OpenSite | null | undefined; subpages: number }) {
  // Has to come before the next check, because undefined is falsy too and would be shown as a page
  // that is not published.
  if (site === undefined) return <p className="form-note">Checking…</p>;
  if (!site) {
    const reach =
      subpages === 0
        ? "Anyone with the link will be able to read this page."
        : subpages === 1
          ? "Anyone with the link will be able to read this page and its 1 subpage."
          : `Anyone with the link will be able to read this page and its ${subpages} subpages.`;
    return (
      <p className="form-note">
        <span>{reach}</span>{" "}
        <span>Password-locked pages stay private. The site changes only when you click Update site.</span>
      </p>
    );
  }
  // Borrows the wording for edited pages and swaps its verb, so it relies on that text containing
  // "Edited" with a capital.
  const age = editedAgo(site.updatedAt).replace("Edited", "Updated");
  return (
    <>
      <p className="site-address">
        <span>Live at</span>{" "}
        <a href={site.url} target="_blank" rel="noreferrer" dir="ltr" translate="no">
          {site.url}
        </a>
      </p>
      <p className="form-note">
        <span>
          {subpages === 0
            ? "Anyone with the link can read this page."
            : subpages === 1
              ? "Anyone with the link can read this page and its 1 subpage."
              : `Anyone with the link can read this page and its ${subpages} subpages.`}
        </span>{" "}
        <span>{age}</span>. <span>Edits show up after you click Update site.</span>
      </p>
    </>
  );
}
