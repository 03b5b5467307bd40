/** The last ending with its dot, in lower case; empty when there is none. */
export function fileExtension(path: string): string {
  return /\.[^./]+$/.exec(path)?.[0].toLowerCase() ?? "";
}

/** The last name of a path. */
export function baseName(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** The folder of a path; empty at the top. */
export function dirName(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf("/")));
}

/** Only these count as pictures; every other file is an attachment. */
export const pictureMimeByExtension: ReadonlyMap<string, string> = new Map([
  [".png", "image/png"],
  [".jpg", "image/jpeg"],
  [".jpeg", "image/jpeg"],
  [".webp", "image/webp"],
  [".gif", "image/gif"],
  [".avif", "image/avif"],
]);

export const videoExtensions: readonly string[] = [".mp4", ".mov", ".m4v", ".webm", ".avi", ".mkv"];
export const audioExtensions: readonly string[] = [".mp3", ".m4a", ".wav", ".ogg", ".aac", ".flac", ".opus"];
