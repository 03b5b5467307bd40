/*
 * Lists the pages of a result as buttons, each with icon and title, that pass the page's id to
 * `openPage`.
 */
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { OpenButton } from "../art/OpenButton.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import "./figures.css";

/** Ways to other pages. */
export function LauncherTile({ result, openPage }: ModuleTileProps) {
  // A result of another shape is treated like an empty list, so both show the same text. A page
  // without an icon gets the default one below.
  const pages = result.shape === "pages" ? result.pages : [];
  if (pages.length === 0) return <p className="tile-empty">{strings.noPages}</p>;
  return (
    <ul className="launcher-tile">
      {pages.map(({ id, title, icon = "📄" }) => (
        <li key={id}>
          <OpenButton translate="no" aria-label={title} data-tip={title} onClick={() => openPage(id)}>
            <PageIcon icon={icon} />
            <span className="tile-name" dir="auto">
              {title}
            </span>
          </OpenButton>
        </li>
      ))}
    </ul>
  );
}
