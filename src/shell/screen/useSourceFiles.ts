import { useEffect, useState } from "react";
import { InlineImageStore, TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { CloudSource, WorkspaceSource } from "../../store/syncContract.ts";

const sealingKey = ({ team, key }: CloudSource) => (team.encrypted ? key : null);

export function createSourceFiles(source: WorkspaceSource): TeamFileStore | null {
  const cloud = source.kind === "team" ? source : source.cloud;
  if (!cloud) return null;
  const key = sealingKey(cloud);
  if (source.kind === "team") return new TeamFileStore(cloud.api, cloud.team.id, key);
  return key && new InlineImageStore(cloud.api, cloud.team.id, key);
}

/**
 * Where pictures and files of the open workspace live: on the server, or inside the notes. A new store is made
 * only when it would reach something else, since every picture is loaded again with it.
 */
export function useSourceFiles(source: WorkspaceSource): TeamFileStore | null {
  const cloud = source.kind === "team" ? source : source.cloud;
  const key = cloud ? sealingKey(cloud) : null;
  const create = () => createSourceFiles(source);

  const reach = [source.kind, cloud?.api, cloud?.team.id, key];
  const [current, setCurrent] = useState(() => ({ reach, files: create() }));
  if (reach.some((part, index) => part !== current.reach[index])) setCurrent({ reach, files: create() });
  const { files } = current;
  useEffect(() => () => files?.dispose(), [files]);
  return files;
}
