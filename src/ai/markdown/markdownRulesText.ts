import { calloutColors } from "./markdownTags.ts";

/** Tells a model what `parseBlockMarkdown` reads. It ends the description of whatever takes Markdown. */
export const markdownRulesText = `Markdown: # to ### headings, - and 1. lists, - [ ] to-dos, > quotes, \`\`\` fenced code, --- dividers and | pipe | tables. In a table cell a link written [label](https://…) shows as a button that opens the link, and <br> breaks a line. These tags go on lines of their own: <callout icon="🎬" color="orange">Text</callout> is a coloured box (colours: ${calloutColors.join(", ")}; more lines before </callout> nest inside it). <details><summary>Title</summary> … </details> is a toggle that hides secondary information. For blocks side by side, 2 or 3 columns, the width being a share:
<columns>
<column width="1">
…
</column>
<column width="2">
…
</column>
</columns>
<button href="https://…">Label</button> is a real button that opens a link; with href="page_…" it opens a page by its id. A button is a block of its own and cannot sit inside a table cell: when a link should be a button, put it under the text it belongs to, in a callout or a column.`;
