import type { RefObject } from "react";
import { readLanguage } from "../../i18n/language.ts";
import { currentUserId } from "../../model/people.ts";
import { downloadBlob } from "../../store/files/downloadBlob.ts";
import { databaseCells } from "../engine/computing/databaseCells.ts";
import { decodeCsv } from "../engine/csv/decodeCsv.ts";
import { csvFileName, exportCsv } from "../engine/csv/exportCsv.ts";
import { importCsv } from "../engine/csv/importCsv.ts";
import type { DatabaseView, LayoutProps } from "./databaseView.ts";

/** Takes in the rows of a CSV file that the person chooses; a click on it opens the choice. */
export function CsvFileInput({ view, ref }: LayoutProps & { ref: RefObject<HTMLInputElement | null> }) {
  const read = async (file: File) => {
    const text = decodeCsv(await file.arrayBuffer(), [readLanguage(), ...navigator.languages]);
    // Whatever was edited while the file was read stays.
    view.change((latest) => importCsv(latest, text, { userId: currentUserId() }));
  };
  return (
    <input
      ref={ref}
      type="file"
      accept=".csv,text/csv"
      aria-label="Import CSV"
      hidden
      onChange={({ target }) => {
        const [file] = target.files ?? [];
        if (file) void read(file);
        // The same file can be chosen again.
        target.value = "";
      }}
    />
  );
}

/** Hands the person a file of all rows that the view shows. */
export function downloadCsv({ block, databases, people, filteredRows }: DatabaseView): void {
  const text = exportCsv(databaseCells(block, databases, people), filteredRows);
  void downloadBlob(new Blob([text], { type: "text/csv;charset=utf-8" }), csvFileName(block));
}
