/** The icon of an add-on, drawn in the colour of the text around it. */
export function AddonIcon({ url, size = 18 }: { url: string; size?: number }) {
  return (
    <span
      aria-hidden="true"
      className="addon-icon"
      style={{
        display: "inline-block",
        flex: "none",
        inlineSize: size,
        blockSize: size,
        background: "currentcolor",
        mask: `url(${JSON.stringify(url)}) center / contain no-repeat`,
      }}
    />
  );
}
