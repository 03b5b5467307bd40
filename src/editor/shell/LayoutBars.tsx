/** The icon of a column layout: one bar per column, as wide as its share. */
export function LayoutBars({ widths }: { widths: readonly number[] }) {
  return (
    <span className="layout-bars" aria-hidden="true">
      {widths.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: bars have no identity but their place
        <i key={index} style={{ flexGrow: width }} />
      ))}
    </span>
  );
}
