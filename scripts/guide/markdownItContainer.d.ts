declare module "markdown-it-container" {
  import type { MarkdownIt, RendererRule } from "markdown-it";

  /** Reads blocks between lines of colons: `::: name`. */
  const container: (markdown: MarkdownIt, name: string, options?: { render?: RendererRule }) => void;
  // biome-ignore lint/style/noDefaultExport: the package exports it so.
  export default container;
}
