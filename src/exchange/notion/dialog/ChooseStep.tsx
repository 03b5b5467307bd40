/*
 * Explains how to export from Notion and takes the result as .zip files or as an unzipped folder.
 * Both buttons open a hidden file input, and both inputs hand their choice through one handler to
 * `onPick`. Dropping is left to the parent, which only reports here whether something is being
 * dragged over.
 */
import { FolderOpen } from "lucide-react";
import { type ChangeEvent, useRef } from "react";
import { Button } from "../../../ui/Button.tsx";
import { type ImportSource, listPickedFiles } from "../archive/pickedFiles.ts";

/** How to get an export, and where to give it. */
export function ChooseStep({
  isDraggedOver,
  onPick,
}: {
  /**
   * False is turned into undefined below, so that the data-dragged attribute is absent rather than
   * "false".
   */
  isDraggedOver: boolean;
  onPick(sources: ImportSource[]): void;
}) {
  // The inputs are hidden, so the buttons click them through these refs.
  const files = useRef<HTMLInputElement>(null);
  const folder = useRef<HTMLInputElement>(null);
  const take = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // The files have to be listed before the value is cleared, because clearing also empties the
    // input's selection.
    const sources = listPickedFiles(target.files ?? []);
    // The same file can be picked again.
    target.value = "";
    onPick(sources);
  };
  return (
    <>
      <ol className="import-guide">
        <li>
          {"In Notion, open "}
          <strong>Settings → General → Export all workspace content</strong>
          {" (or a page's ⋯ → Export)."}
        </li>
        <li>
          {"Pick "}
          <strong>Markdown & CSV</strong>
          {", turn on "}
          <strong>Include subpages</strong>
          {", and include files and images."}
        </li>
        <li>
          {"Download the .zip from Notion's email "}
          <em>with your browser</em>
          {"; download accelerators often leave gaps."}
        </li>
      </ol>
      <div className="import-drop" data-dragged={isDraggedOver || undefined}>
        <p>Drop the .zip here, or</p>
        <div className="import-choices">
          <Button variant="primary" autoFocus onClick={() => files.current?.click()}>
            Choose .zip
          </Button>
          <Button icon={FolderOpen} onClick={() => folder.current?.click()}>
            Unzipped folder
          </Button>
        </div>
        <input ref={files} type="file" hidden multiple accept=".zip,application/zip" onChange={take} />
        <input ref={folder} type="file" hidden multiple webkitdirectory="" onChange={take} />
        <p className="import-note">
          Big exports are fine: Ruvel reads them piece by piece. Split exports: pick every part together.
        </p>
      </div>
    </>
  );
}
