/*
 * Every room of the editor puts its components into the tables of the contract here:
 *   editorParts.TextBlock = TextBlock;          (text/)
 *   editorParts.layers.push(SelectionLayer);    (move/, toolbars/)
 *   registerBlockKind("image", ImageBlock);     (kinds/)
 * The block editor imports this file, so that whoever shows an editor has all of them.
 */
import "./kinds/registerKinds.ts";
import "./move/registerMove.ts";
import "./text/registerText.ts";
import "./toolbars/registerToolbars.ts";
