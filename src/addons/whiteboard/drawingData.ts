import type { MediaRef } from "../../model/records.ts";

/** An element of a drawing, as far as anybody but the published editor reads it. */
export interface DrawingElement {
  id: string;
  type: string;
  /** Grows with every change; of two versions with the same number the one with the lower nonce counts. */
  version: number;
  versionNonce: number;
  isDeleted: boolean;
  /** When it changed last, in milliseconds. */
  updated?: number;
  text?: string;
  originalText?: string;
  /** The picture that it shows. */
  fileId?: string | null;
}

export interface DrawingAppState {
  viewBackgroundColor?: string;
  gridSize?: number;
  gridStep?: number;
  gridModeEnabled?: boolean;
}

export type FileMeta = Record<string, { mimeType: string; created: number }>;

export interface DrawingData {
  /** Also those that were deleted lately: whoever still has them learns of it. */
  elements: DrawingElement[];
  appState: DrawingAppState;
  /** The pictures in use. Their bytes are where `files` of the block says. */
  fileMeta: FileMeta;
}

/** Reads a reference as a `data:` address. */
export type ReadFile = (reference: MediaRef) => Promise<string>;

const keptSettings = ["viewBackgroundColor", "gridSize", "gridStep", "gridModeEnabled"] as const;

export function pickAppState(state: DrawingAppState): DrawingAppState {
  const kept = keptSettings.filter((name) => state[name] !== undefined);
  return Object.fromEntries(kept.map((name) => [name, state[name]]));
}

/** Equal for two scenes unless something was drawn: selecting and scrolling leave it as it is. */
export function drawingSignature(elements: readonly DrawingElement[], appState: DrawingAppState): string {
  let hash = 0;
  for (const { version, isDeleted } of elements) hash = (hash * 31 + version + (isDeleted ? 7 : 0)) | 0;
  return `${elements.length}:${hash}:${JSON.stringify(pickAppState(appState))}`;
}

export const isShown = ({ isDeleted }: DrawingElement) => !isDeleted;
