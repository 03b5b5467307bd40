import { Fragment } from "react";

/** Facts in one line. Each stands as a text of its own, as the translation needs it. */
export function Facts({ facts, separator = " · " }: { facts: readonly string[]; separator?: string }) {
  return facts.map((fact, index) => (
    <Fragment key={fact}>
      {index > 0 && separator}
      <span>{fact}</span>
    </Fragment>
  ));
}
