import { desktop } from "../../../platform/shell.ts";
import { useFileStore } from "../../../store/files/fileStoreContext.ts";
import { ImportFileStore, ImportPictureStore } from "../run/importStores.ts";
import { NotionImportDialog, type NotionImportDialogProps } from "./NotionImportDialog.tsx";

/** The import into the open workspace: pictures and files go to where it keeps them. */
export function WorkspaceImport(props: Pick<NotionImportDialogProps, "onImported" | "onClose">) {
  const files = useFileStore();
  return (
    <NotionImportDialog
      {...props}
      makeStores={(signal, onWait) => ({
        image: new ImportPictureStore({ files, desktop: desktop() !== undefined, signal, onWait }),
        file: new ImportFileStore({ files, signal, onWait }),
      })}
    />
  );
}
