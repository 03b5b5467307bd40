/*
 * Draws the way from the outermost shown ancestor down to the current page as a row of buttons
 * that open those pages, or a short hint when there is no page to start from.
 */
import { Fragment } from "react";
import { ancestorsOf } from "../../../model/pageTree.ts";
import type { PlainBlock } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { PageName } from "./PageName.tsx";
import "./pageBlocks.css";

/** Pages shown, the current one included; of a deeper chain the nearest. */
const maxSteps = 12;

export function Breadcrumb({ pageId, pages, onOpenPage }: BlockKindProps<PlainBlock>) {
  const page = pageId ? pages?.[pageId] : undefined;
  if (!page || !pages) return <p className="breadcrumb-none">Breadcrumbs show on pages.</p>;
  // The cut comes before the turn, while the current page is still first: with 14 ancestors the
  // chain has 15 steps, and the three farthest fall away. Reversed first, the slice would drop the
  // current page.
  const chain = [page, ...ancestorsOf(pages, page.id)].slice(0, maxSteps).reverse();
  return (
    <nav className="breadcrumb" aria-label="Breadcrumb">
      {chain.map((step, index) => (
        <Fragment key={step.id}>
          {index > 0 && <span aria-hidden="true">/</span>}
          <button type="button" disabled={step === page} onClick={() => onOpenPage?.(step.id)}>
            <PageName page={step} size={14} />
          </button>
        </Fragment>
      ))}
    </nav>
  );
}
