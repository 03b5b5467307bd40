/*
 * Ties names of block kinds to the components that draw them. It exports nothing: the calls below
 * run as a side effect when the module is first imported, so something has to import it for these
 * kinds to be known.
 */
import { lazyPart } from "../../ui/lazyPart.tsx";
import { FileBlock } from "./file/FileBlock.tsx";
import { ImageBlock } from "./image/ImageBlock.tsx";
import { registerBlockKind } from "./kindComponents.ts";
import { Breadcrumb } from "./page/Breadcrumb.tsx";
import { PageLinkBlock } from "./page/PageLinkBlock.tsx";
import { TocBlock } from "./page/TocBlock.tsx";
import { TableBlock } from "./table/TableBlock.tsx";

/**
 * The dynamic import keeps this component's code out of the modules loaded at the start, unlike
 * the static imports above. The then step picks the named export out of the loaded module.
 */
const TemplateButton = lazyPart(() =>
  import("./button/TemplateButton.tsx").then((file) => file.TemplateButton),
);
const DatabaseRows = lazyPart(() => import("./database/DatabaseRows.tsx").then((file) => file.DatabaseRows));
const EmbedBlock = lazyPart(() => import("./embed/EmbedBlock.tsx").then((file) => file.EmbedBlock));
const EquationBlock = lazyPart(() =>
  import("./equation/EquationBlock.tsx").then((file) => file.EquationBlock),
);

registerBlockKind("image", ImageBlock);
registerBlockKind("file", FileBlock);
registerBlockKind("embed", EmbedBlock);
registerBlockKind("equation", EquationBlock);
registerBlockKind("table", TableBlock);
registerBlockKind("toc", TocBlock);
registerBlockKind("breadcrumb", Breadcrumb);
registerBlockKind("page", PageLinkBlock);
registerBlockKind("button", TemplateButton);
registerBlockKind("database", DatabaseRows);
