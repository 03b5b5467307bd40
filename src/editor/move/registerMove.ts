/*
 * Appends the drag and selection layers to the editor's layers on import.
 */
import { editorParts } from "../contractLayers.ts";
import { DragLayer } from "./drag/DragLayer.tsx";
import { SelectionLayer } from "./selection/SelectionLayer.tsx";

editorParts.layers.push(DragLayer, SelectionLayer);
