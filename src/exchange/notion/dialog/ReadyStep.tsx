/*
 * Shows the outcome of the check before anything is imported: a summary line, one box for each
 * issue, how much of the file arrived, and the cover choice. It holds no state; the choice goes up
 * through `onSetCovers`. The dialog draws the buttons and asks the same `isBlocked` as this view,
 * so a disabled Import button and a hidden cover choice go together.
 */
import { hasOriginalArt } from "../../../model/media/coverArt.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import type { PickCheck } from "../archive/checkNotionPick.ts";
import { formatImportSize } from "../archive/importTexts.ts";
import type { ImportSource } from "../archive/pickedFiles.ts";
import { pluralize } from "./countedWords.ts";
import { Facts } from "./Facts.tsx";
import { ImportBar } from "./ImportBar.tsx";
import { ImportBox } from "./ImportBox.tsx";

/**
 * One issue of level "block" is enough. Warnings alone leave the import open, and an empty list
 * blocks nothing.
 */
export const isBlocked = ({ issues }: PickCheck) => issues.some(({ level }) => level === "block");

/** What was picked, and whether it can be imported. */
export function ReadyStep({
  sources,
  check,
  hasCovers,
  onSetCovers,
}: {
  sources: readonly ImportSource[];
  check: PickCheck;
  hasCovers: boolean;
  onSetCovers(hasCovers: boolean): void;
}) {
  // `arrived` is a fraction, so 0.634 is shown as 63%. The bar is left out for undefined but not
  // for 0, which is a real answer.
  const { contents, parts, arrived, issues, totalBytes } = check;
  const [only] = sources;
  // Without `contents` there is nothing to count, and the separator before the counts goes too.
  // Pages and pictures are named even at zero, videos only when there are some: 12 pages alone
  // give "12 pages, 0 pictures".
  const counts = contents
    ? [
        pluralize(contents.pages, "page"),
        pluralize(contents.images, "picture"),
        ...(contents.videos > 0 ? [pluralize(contents.videos, "video")] : []),
      ]
    : [];
  return (
    <>
      <p className="import-summary">
        {sources.length === 1 && only ? (
          <q dir="auto" translate="no">
            {only.file.name}
          </q>
        ) : (
          <span>{pluralize(sources.length, "file")}</span>
        )}
        {" · "}
        <span>{formatImportSize(totalBytes)}</span>
        {counts.length > 0 && " · "}
        <Facts facts={counts} separator=", " />
        {parts && parts.length > 0 && (
          <>
            {" · split into "}
            <span>{pluralize(parts.length, "part")}</span>
          </>
        )}
      </p>
      {issues.length === 0 && <ImportBox kind="success">The download looks complete</ImportBox>}
      {issues.map(({ level, title, detail }) => (
        <ImportBox key={title + detail} kind={level} isAlert={level === "block"}>
          <strong>{title}</strong>
          <p>{detail}</p>
        </ImportBox>
      ))}
      {arrived !== undefined && (
        <ImportBar
          percent={Math.round(arrived * 100)}
          label={`About ${Math.round(arrived * 100)}% of the file arrived`}
        />
      )}
      {!isBlocked(check) && (
        <div>
          <Checkbox checked={hasCovers} onChange={onSetCovers} label="Give pages artwork covers" />
          <p className="import-note import-covers">
            {hasOriginalArt
              ? "Notion's export leaves covers out. Each page gets its own public-domain artwork from The Met; change it anytime."
              : "Notion's export leaves covers out. Each page gets its own picture by Ruvel; change it anytime."}
          </p>
        </div>
      )}
    </>
  );
}
