import { FolderOpen, Plus, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { formatByteSize } from "../../model/byteSize.ts";
import { type FileAttachment, parseFileCells, serializeFileCells } from "../../model/fileCells.ts";
import type { CellValue } from "../../model/records.ts";
import { attachmentIcon } from "../../store/files/attachmentKinds.ts";
import { useFileAttachments } from "../../store/files/useFileAttachments.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { mergeAttachment } from "./mergeAttachment.ts";
import { CellPicker } from "./picker/CellPicker.tsx";

interface FilesCellProps {
  /** The name of the property. */
  name: string;
  value: CellValue | undefined;
  onChange(value: string[]): void;
}

/** Files and pictures, kept where the workspace keeps its files. */
export function FilesCell({ name, value, onChange }: FilesCellProps) {
  const files = useFileAttachments();
  const chooser = useRef<HTMLInputElement>(null);
  const attachments = parseFileCells(value);
  // Files arrive when they are ready, several at a time: each joins what the cell holds by then.
  const latest = useRef(attachments);
  useEffect(() => {
    latest.current = parseFileCells(value);
  }, [value]);

  const write = (next: typeof attachments) => {
    latest.current = next;
    onChange(serializeFileCells(next));
  };
  const { bridge, busy } = files;
  const addFile = () => {
    if (bridge?.chooseFile)
      void files.chooseOnDesktop("any", (file) => write(mergeAttachment(latest.current, file)));
    else chooser.current?.click();
  };

  const fileLine = (file: FileAttachment, onRemove?: () => void) => {
    const Icon = attachmentIcon(file.name);
    return (
      <div key={file.fileId || file.ref} className="cell-menu-line">
        <button
          type="button"
          className="menu-item"
          data-tip="Open"
          disabled={busy !== ""}
          onClick={() => void files.open(file)}
        >
          <Icon size={16} />
          <span className="menu-item-label" dir="auto">
            {file.name}
          </span>
          <span className="menu-item-hint">{formatByteSize(file.size)}</span>
        </button>
        {bridge?.revealFile && (
          <IconButton
            icon={FolderOpen}
            label={`Show ${file.name} in folder`}
            data-tip="Show in folder"
            onClick={() => void files.reveal(file)}
          />
        )}
        {onRemove && (
          <IconButton icon={X} label={`Remove ${file.name}`} data-tip="Remove" onClick={onRemove} />
        )}
      </div>
    );
  };
  const errorLine = files.error && (
    <p className="cell-menu-error" role="alert">
      {files.error}
    </p>
  );

  return (
    <>
      <CellPicker
        name={name}
        className="files-menu"
        shown={
          attachments.length > 0 &&
          attachments.map((file) => {
            const Icon = attachmentIcon(file.name);
            return (
              <span key={file.fileId || file.ref} className="cell-chip">
                <Icon size={13} />
                <span dir="auto">{file.name}</span>
              </span>
            );
          })
        }
        reading={() => (
          <>
            {attachments.map((file) => fileLine(file))}
            {errorLine}
          </>
        )}
      >
        {() => (
          <>
            {attachments.map((file) =>
              fileLine(file, () => write(attachments.filter((other) => other !== file))),
            )}
            {files.canChoose ? (
              <button type="button" className="menu-item" disabled={busy !== ""} onClick={addFile}>
                <Plus size={16} />
                <span className="menu-item-label">{busy || "Add a file"}</span>
              </button>
            ) : (
              <p className="search-list-nothing">
                Adding files needs the Ruvel desktop app or a cloud workspace.
              </p>
            )}
            {errorLine}
          </>
        )}
      </CellPicker>
      <input
        ref={chooser}
        type="file"
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0];
          // The same file can be chosen again.
          target.value = "";
          if (file)
            void files.chooseInBrowser(file, (attached) => write(mergeAttachment(latest.current, attached)));
        }}
      />
    </>
  );
}
