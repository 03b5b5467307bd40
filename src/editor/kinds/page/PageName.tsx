import type { Page } from "../../../model/records.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";

/** A page as links show it: its icon and title. */
export function PageName({ page, size }: { page: Page; size?: number }) {
  return (
    <>
      <PageIcon icon={page.icon} size={size} />
      <span className="page-name" dir="auto" data-empty-title={page.title ? undefined : ""}>
        {page.title || "Untitled"}
      </span>
    </>
  );
}
