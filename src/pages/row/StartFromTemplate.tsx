import { focusBlockNow } from "../../editor/text/focusBlock.ts";
import { applyRowTemplate } from "../../model/blocks/databases.ts";
import { templateTitle } from "../../model/databaseIndex.ts";
import { currentUserId } from "../../model/people.ts";
import type { Row } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import type { RowPage } from "./useRowPage.ts";

/** Fills an empty page of a row from one of the templates of its database. */
export function StartFromTemplate({ page }: { page: RowPage }) {
  const { database } = page;
  const { templates = [] } = database;
  if (templates.length === 0) return null;
  const apply = (template: Row) => {
    let filled: Row | undefined;
    page.change((row) => {
      filled = applyRowTemplate(database, row, template, undefined, currentUserId());
      return filled;
    });
    // The button that did it is gone; writing goes on in what came, once that is drawn.
    const first = filled?.blocks?.[0];
    if (first) setTimeout(focusBlockNow, 0, first.id, "end");
  };
  return (
    <div role="toolbar" aria-label="Start from a template" className="row-templates-bar" data-not-content>
      <span>Start from a template</span>
      {templates.map((template) => (
        <button key={template.id} type="button" onClick={() => apply(template)}>
          <PageIcon icon={template.icon} />
          <TemplateName title={templateTitle(database, template)} />
        </button>
      ))}
    </div>
  );
}

/** The words for a template without a name belong to the interface. */
const TemplateName = ({ title }: { title: string }) => (
  <span dir={title === "Untitled template" ? undefined : "auto"}>{title}</span>
);
