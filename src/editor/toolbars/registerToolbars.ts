/*
 * Adds the tools bar and the popovers to the editor's layers as soon as it is imported.
 */
import { editorParts } from "../contractLayers.ts";
import { PopoverLayer } from "./PopoverLayer.tsx";
import { ToolsBarLayer } from "./ToolsBarLayer.tsx";

editorParts.layers.push(ToolsBarLayer, PopoverLayer);
