/*
 * Importing this puts the text block and the selection toolbar into the editor.
 */
import { editorParts } from "../contractLayers.ts";
import { TextBlock } from "./TextBlock.tsx";
import { SelectionToolbarLayer } from "./toolbar/SelectionToolbarLayer.tsx";

editorParts.TextBlock = TextBlock;
editorParts.layers.push(SelectionToolbarLayer);
