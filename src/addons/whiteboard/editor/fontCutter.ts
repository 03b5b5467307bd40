import workerCode from "virtual:font-cutter";
import { bytesToBase64 } from "../../../model/bytes.ts";

/*
 * Pictures of drawings carry the letters that they use. The published editor expects here the thread that cuts
 * fonts down to these, and what belongs to it.
 */

export const WorkerUrl = URL.createObjectURL(new Blob([workerCode], { type: "text/javascript" }));

export const Commands = { Subset: "SUBSET" };

export const toBase64 = async (font: ArrayBuffer) =>
  `data:font/woff2;base64,${bytesToBase64(new Uint8Array(font))}`;

/** Where no such thread can run, pictures carry whole fonts. */
export const subsetToBase64 = toBase64;
