import { useId, useLayoutEffect, useRef, useState } from "react";
import { BlockEditor } from "../../editor/list/BlockEditor.tsx";
import { titleText } from "../../model/databaseIndex.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { isRowPageEmpty } from "../../model/pageRules.ts";
import { ReadingContext } from "../../seams/workspaceContexts.ts";
import { usePageCover } from "../cover/usePageCover.tsx";
import { useLockGuards } from "../menu/lockGuards.ts";
import { useReadersFolds } from "../menu/useReadersFolds.ts";
import { WordsAfterLock } from "../menu/WordsAfterLock.tsx";
import { PageOutline } from "../outline/PageOutline.tsx";
import { beginWriting } from "../view/beginWriting.ts";
import { leadToTitle, PageTitle } from "../view/PageTitle.tsx";
import { wantsTitle } from "../view/rowPeek.ts";
import { usePageWidth } from "../view/usePageWidth.ts";
import { useWritingBelow } from "../view/useWritingBelow.ts";
import { RowIcon } from "./RowIcon.tsx";
import { RowProperties } from "./RowProperties.tsx";
import type { RowPeekProps } from "./rowPeekProps.ts";
import { StartFromTemplate } from "./StartFromTemplate.tsx";
import { TemplateNote } from "./TemplateNote.tsx";
import type { RowPage } from "./useRowPage.ts";
import "../view/pageView.css";

/** Everything on the page of a row, from its cover to its last block. */
export function RowDocument({ page, view, closeNow }: RowPeekProps & { page: RowPage }) {
  const { database, row, isTemplate, isLocked, readOnly } = page;
  const title = titleText(database, row);
  const titleId = useId();
  const scrollRef = useRef<HTMLDivElement>(null);
  const documentRef = useRef<HTMLDivElement>(null);
  usePageWidth(scrollRef);
  useWritingBelow(scrollRef);
  const isLockedNow = useLockGuards(documentRef, isLocked);

  const [opensTitle] = useState(() => !isTemplate && !isLocked && wantsTitle(database, row));
  useLayoutEffect(() => {
    const field = documentRef.current?.querySelector<HTMLTextAreaElement>(".page-title-input");
    if (!opensTitle || !field) {
      const isInside = scrollRef.current?.contains(document.activeElement);
      if (!isInside && !beginWriting(documentRef.current)) scrollRef.current?.focus({ preventScroll: true });
      return;
    }
    field.focus({ preventScroll: true });
    field.setSelectionRange(field.value.length, field.value.length);
  }, [opensTitle]);

  // A line to write in, until the row has blocks of its own.
  const [firstLine] = useState(() => [createBlock()]);
  const stored = row.blocks?.length ? row.blocks : firstLine;
  const { key, ...text } = useReadersFolds(stored, isLocked, (blocks) => page.patch({ blocks }));
  const cover = usePageCover({
    ownerId: row.id,
    cover: row.cover,
    coverPosition: row.coverPosition,
    onChange: page.patch,
    readOnly,
  });
  const writeTitle = (next: string) => {
    const column = database.columns[0];
    if (column) page.change((latest) => ({ ...latest, cells: { ...latest.cells, [column.id]: next } }));
  };
  const states = [
    "page-document row-peek-body",
    row.cover && "with-cover",
    row.smallText && "small-text",
    row.fullWidth && "full-width",
    isLocked && "page-locked",
  ];

  return (
    <>
      <div ref={scrollRef} className="row-peek-scroll" role="group" aria-labelledby={titleId} tabIndex={-1}>
        {cover.banner}
        {isLocked && <p className="only-read-aloud">This page is read-only.</p>}
        {isLockedNow && <WordsAfterLock documentRef={documentRef} />}
        <div ref={documentRef} className={states.filter(Boolean).join(" ")} onKeyDown={leadToTitle}>
          {isTemplate && <TemplateNote page={page} />}
          <RowIcon page={page} onAddCover={row.cover || isLocked ? undefined : cover.toggle} />
          {cover.changer}
          <PageTitle
            id={titleId}
            title={title}
            isLocked={isLocked}
            placeholder={isTemplate ? "Title for new pages (optional)" : "Untitled"}
            onChange={writeTitle}
          />
          <ReadingContext value={isLocked}>
            <RowProperties page={page} />
            <BlockEditor
              key={key}
              {...text}
              pages={view.workspace.pages}
              onCreatePage={(name) => view.onCreateSubpage(false, name)}
              onOpenPage={(pageId) => {
                closeNow();
                view.onSelectPage(pageId);
              }}
            />
          </ReadingContext>
          {!isTemplate && !isLocked && isRowPageEmpty(row) && <StartFromTemplate page={page} />}
        </div>
      </div>
      {row.outline !== false && <PageOutline blocks={stored} scrollRef={scrollRef} />}
    </>
  );
}
