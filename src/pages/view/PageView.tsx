import { LayoutTemplate } from "lucide-react";
import { useId, useLayoutEffect, useRef, useState } from "react";
import { BlockEditor } from "../../editor/list/BlockEditor.tsx";
import { withLinkedTitles } from "../../model/blocks/linkedTitles.ts";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import { isFullWidth, isPasswordLocked } from "../../model/pageRules.ts";
import { pageWordCount } from "../../model/wordCount.ts";
import {
  BlockPlaceContext,
  PageDatabasesContext,
  ReadingContext,
  RowOpenContext,
  useDatabaseActions,
} from "../../seams/workspaceContexts.ts";
import { ArrivalsContext, useArrivals } from "../../ui/arrivals.ts";
import { Banner } from "../../ui/Banner.tsx";
import { ignoreSecondPress, wasKeyPressedLast } from "../../ui/lastPress.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { LateMenu } from "../../ui/menu/LateMenu.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { useKept } from "../../ui/useKept.ts";
import { usePageCover } from "../cover/usePageCover.tsx";
import { IconRow } from "../icon/IconRow.tsx";
import { PlacedIcon } from "../icon/PlacedIcon.tsx";
import { useLockGuards } from "../menu/lockGuards.ts";
import { useReadersFolds } from "../menu/useReadersFolds.ts";
import { PageOutline } from "../outline/PageOutline.tsx";
import { leaveRowInPlace } from "../row/rowInPlace.ts";
import { leadToTitle, PageTitle } from "./PageTitle.tsx";
import { PageToolbar } from "./PageToolbar.tsx";
import { PageChanges } from "./pageChanges.ts";
import { areSameCrumbs, crumbsOf, isBlankPage, rowCrumb } from "./pageFacts.ts";
import type { PageViewProps } from "./pageViewProps.ts";
import { findOpenRow, useRowPeek, useTellingRow, wantsTitle } from "./rowPeek.ts";
import { SlotPortal } from "./SlotPortal.tsx";
import { useFocusOnNextPage } from "./useFocusOnNextPage.ts";
import { usePageWidth } from "./usePageWidth.ts";
import { useTabOut } from "./useTabOut.ts";
import { useWritingBelow } from "./useWritingBelow.ts";
import "./pageView.css";

const DailyNavigation = lazyPart(() => import("./DailyNavigation.tsx").then((file) => file.DailyNavigation), {
  isUrgent: true,
  texts: "page",
});
const GetStartedBar = lazyPart(() => import("./GetStartedBar.tsx").then((file) => file.GetStartedBar));
const RowPeek = lazyPart(() => import("../row/RowPeek.tsx").then((file) => file.RowPeek), {
  isUrgent: true,
  // Whoever only looks at a row wants no keyboard on the screen.
  takesTyping: ({ database, row }) => wasKeyPressedLast() || wantsTitle(database, row),
});
const WordsAfterLock = lazyPart(() =>
  import("../menu/WordsAfterLock.tsx").then((file) => file.WordsAfterLock),
);
const PageMenu = lazyPart(() => import("../menu/PageMenu.tsx").then((file) => file.PageMenu));

/** One page on screen. Each page gets a view of its own, so that nothing begun on one ends on another. */
export function PageView(props: PageViewProps) {
  useFocusOnNextPage(props.page.id);
  return <OpenPage key={props.page.id} {...props} />;
}

function OpenPage(props: PageViewProps) {
  const { page, workspace, onSelectPage, onMoveBlockToPage, readOnly = false } = props;
  const { pages } = workspace;
  const isLocked = readOnly || page.locked === true;

  const [changes] = useState(() => new PageChanges<PageViewProps>(props));
  useLayoutEffect(() => changes.follow(props));

  const titleId = useId();
  const scrollRef = useRef<HTMLDivElement>(null);
  const documentRef = useRef<HTMLDivElement>(null);
  const arrivals = useArrivals(scrollRef);
  usePageWidth(scrollRef);
  useWritingBelow(scrollRef);
  useTabOut();
  const isLockedNow = useLockGuards(documentRef, isLocked);

  const { key, ...text } = useReadersFolds(page.blocks, isLocked, (blocks) => changes.patch({ blocks }));

  const isPhone = usePhoneLayout();
  const peek = useRowPeek(props);
  const openRow = findOpenRow(page, peek.request);
  const { updateDatabase } = useDatabaseActions() ?? changes;
  const cover = usePageCover({
    ownerId: page.id,
    cover: page.cover,
    coverPosition: page.coverPosition,
    onChange: changes.patch,
    readOnly,
  });
  const place = { pageId: page.id };
  const isPeekShown = openRow !== null && !peek.request?.leaving;
  const isCovered = isPeekShown && (isPhone || peek.request?.mode === "full");
  const coveringRow = isCovered ? openRow : null;
  // A row template is no row.
  useTellingRow(props, isPeekShown && !peek.request?.template ? openRow : null, isCovered);
  const crumbs = useKept(
    [...crumbsOf(pages, page), ...(coveringRow ? [rowCrumb(coveringRow)] : [])],
    areSameCrumbs,
  );
  const documentStates = [
    "page-document",
    page.cover && "with-cover",
    page.smallText && "small-text",
    isFullWidth(page) && "full-width",
    isLocked && "page-locked",
  ];

  return (
    <main className={`page-area${isPeekShown ? ` peek-open peek-${peek.request?.mode}` : ""}`}>
      <SlotPortal slot={props.toolbarSlot}>
        <Toolbar
          {...props}
          changes={changes}
          crumbs={crumbs}
          hasOpenRow={peek.request !== null}
          coveringRowId={coveringRow?.row.id}
        />
      </SlotPortal>
      <div
        ref={scrollRef}
        className="page-scroll"
        role="group"
        aria-labelledby={titleId}
        tabIndex={-1}
        // What a row covers is out of reach for keys, too.
        inert={isCovered}
        onScroll={(event) => {
          // A drag or a search can push even what does not scroll.
          if (event.currentTarget.scrollLeft !== 0) event.currentTarget.scrollLeft = 0;
        }}
      >
        <ArrivalsContext value={arrivals}>
          {cover.banner}
          {props.banner}
          {page.template && (
            <Banner icon={LayoutTemplate}>You're editing a template. Pages made from it won't change.</Banner>
          )}
          {isLocked && <p className="only-read-aloud">This page is read-only.</p>}
          {isLockedNow && <WordsAfterLock documentRef={documentRef} />}
          <div ref={documentRef} className={documentStates.filter(Boolean).join(" ")} onKeyDown={leadToTitle}>
            <IconRow
              icon={page.icon}
              readOnly={readOnly}
              onChoose={(icon) => changes.patch({ icon })}
              onAddCover={page.cover ? undefined : cover.toggle}
              drawIcon={(_icon, { isPicking, toggle }) => (
                <PlacedIcon
                  page={page}
                  isLocked={isLocked}
                  onChange={changes.patch}
                  onPick={readOnly ? undefined : toggle}
                  isPicking={isPicking}
                />
              )}
            />
            {cover.changer}
            {page.dailyDate && props.onOpenDailyNote && (
              <DailyNavigation
                day={page.dailyDate}
                parentId={page.parentId}
                pages={pages}
                onOpenDailyNote={props.onOpenDailyNote}
                template={workspace.settings.dailyTemplate ?? ""}
                onChooseTemplate={props.onChooseDailyTemplate}
              />
            )}
            <PageTitle
              id={titleId}
              title={page.title}
              isLocked={isLocked}
              onChange={(title) => changes.patch({ title })}
            />
            <RowOpenContext value={peek.open}>
              <PageDatabasesContext value={changes}>
                <BlockPlaceContext value={place}>
                  <ReadingContext value={isLocked}>
                    <BlockEditor
                      key={key}
                      {...text}
                      pages={pages}
                      onCreatePage={(title, open) => props.onCreateSubpage(open, title)}
                      onOpenPage={(pageId) => {
                        ignoreSecondPress();
                        onSelectPage(pageId);
                      }}
                      onMoveBlockToPage={
                        onMoveBlockToPage &&
                        ((blockId, toPageId) => onMoveBlockToPage(blockId, page.id, toPageId))
                      }
                      sourcePageId={page.id}
                    />
                  </ReadingContext>
                </BlockPlaceContext>
              </PageDatabasesContext>
            </RowOpenContext>
          </div>
        </ArrivalsContext>
      </div>
      {page.outline !== false && <PageOutline blocks={page.blocks} scrollRef={scrollRef} />}
      {isBlankPage(page) && !isLocked && !peek.request && (
        <GetStartedBar
          pages={pages}
          isTemplate={page.template === true}
          onFill={text.onChange}
          onApplyTemplate={props.onApplyTemplate}
          onOpenTemplates={props.onOpenTemplates}
        />
      )}
      {openRow && peek.request && (
        <BlockPlaceContext
          value={{ pageId: page.id, databaseId: openRow.database.id, rowId: openRow.row.id }}
        >
          <PageDatabasesContext value={changes}>
            <RowPeek
              {...openRow}
              request={peek.request}
              view={props}
              changeDatabase={(change) => updateDatabase(openRow.database.id, change)}
              show={peek.show}
              close={peek.close}
              closeNow={peek.closeNow}
            />
          </PageDatabasesContext>
        </BlockPlaceContext>
      )}
    </main>
  );
}

interface ToolbarProps extends PageViewProps {
  changes: PageChanges<PageViewProps>;
  crumbs: ReturnType<typeof crumbsOf>;
  hasOpenRow: boolean;
  /** The row that is shown in place of the page. */
  coveringRowId: string | undefined;
}

/** The toolbar with the page menu; only the open menu needs what changes with every letter. */
function Toolbar({ changes, crumbs, hasOpenRow, coveringRowId, ...props }: ToolbarProps) {
  const { page, workspace, readOnly = false } = props;
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [commentsRequest, setCommentsRequest] = useState(0);
  const pageButtonRef = useRef<HTMLButtonElement>(null);
  const isFavorite = workspace.favorites.includes(page.id);
  // Taken out here, so that the toolbar below depends on them and not on the whole page.
  const { id, comments, locked = false } = page;
  const canMoveBlocks = props.onMoveBlockToPage !== undefined;
  const closeMenu = () => setMenuOpen(false);
  const isHidden = props.onLockNow !== undefined && isPasswordLocked(workspace.pages, page);

  return (
    <PageToolbar
      pageId={id}
      crumbs={crumbs}
      onSelectPage={(pageId) => {
        const view = changes.view();
        if (pageId === coveringRowId || (pageId === view.page.id && leaveRowInPlace())) return;
        view.onSelectPage(pageId);
      }}
      isCovered={coveringRowId !== undefined}
      onMoveBlockToPage={canMoveBlocks ? (...move) => changes.view().onMoveBlockToPage?.(...move) : undefined}
      comments={comments}
      onComments={(list) => changes.patch({ comments: list })}
      commentsRequest={commentsRequest}
      canComment={props.canComment === true}
      hasCommentsShortcut={!hasOpenRow}
      readOnly={readOnly}
      isLocked={locked}
      onUnlock={() => {
        changes.patch({ locked: false });
        // The button that did it is gone.
        pageButtonRef.current?.focus();
      }}
      canLockNow={isHidden}
      onLockNow={() => changes.view().onLockNow?.()}
      isFavorite={isFavorite}
      onToggleFavorite={() => changes.view().onToggleFavorite()}
      pageButtonRef={pageButtonRef}
      isMenuOpen={isMenuOpen}
      onToggleMenu={() => setMenuOpen((isOpen) => !isOpen)}
    >
      {isMenuOpen && !readOnly && (
        <LateMenu anchorRef={pageButtonRef} align="right" label="Page" onClose={closeMenu}>
          <PageMenu
            pageId={page.id}
            link={props.linkToPage}
            settings={page}
            fullWidth={isFullWidth(page)}
            favorite={isFavorite}
            wordCount={pageWordCount(page)}
            updatedAt={page.updatedAt}
            onChange={changes.patch}
            onClose={closeMenu}
            onComments={() => setCommentsRequest((count) => count + 1)}
            onToggleFavorite={() => changes.view().onToggleFavorite()}
            onTogglePasswordLock={props.onTogglePasswordLock}
            pageText={() => {
              const blocks = withLinkedTitles(page.blocks, indexDatabases(workspace.pages));
              return [page.title, ...blocksToPlainText(blocks)].join("\n");
            }}
            onEnterZen={props.onEnterZen}
            onDuplicate={props.onDuplicate}
            onSaveAsTemplate={page.template ? undefined : props.onSaveAsTemplate}
            onMove={page.template ? undefined : props.onMove}
            onOpenHistory={props.onOpenHistory && (() => props.onOpenHistory?.())}
            onExportMarkdown={props.onExportMarkdown && (() => props.onExportMarkdown?.())}
            onPrint={props.onPrint}
            onPublish={props.onPublish}
            onShareLink={props.onShareLink}
            onDelete={props.onDelete}
          />
        </LateMenu>
      )}
    </PageToolbar>
  );
}
