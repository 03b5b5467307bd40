import { useEffect, useState } from "react";
import { InlineImageStore, TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";

/** Where pictures and files of a workspace live: on the server, or inside the notes. */
function createFileStore(source: WorkspaceSource): TeamFileStore | null {
  if (source.kind === "team") {
    return new TeamFileStore(source.api, source.team.id, source.team.encrypted ? source.key : null);
  }
  const { cloud } = source;
  return cloud?.team.encrypted && cloud.key
    ? new InlineImageStore(cloud.api, cloud.team.id, cloud.key)
    : null;
}

/** The file store of the open workspace; a new one only when it would reach something else. */
export function useSourceFiles(source: WorkspaceSource): TeamFileStore | null {
  const cloud = source.kind === "team" ? source : source.cloud;
  const identity = [source.kind, cloud?.team.id, cloud?.team.encrypted, cloud?.key, cloud?.api];
  const [current, setCurrent] = useState(() => ({ identity, files: createFileStore(source) }));
  const isSame = current.identity.every((part, index) => part === identity[index]);
  if (!isSame) setCurrent({ identity, files: createFileStore(source) });
  const { files } = current;
  useEffect(() => () => files?.dispose(), [files]);
  return files;
}
