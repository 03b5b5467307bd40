import { type ReactNode, useEffect, useState } from "react";
import { indexDatabases } from "../../model/databaseIndex.ts";
import {
  type DatabaseActions,
  DatabaseActionsContext,
  DatabaseIndexContext,
} from "../../store/workspaceContexts.ts";
import { useScreen } from "./screenContext.ts";

const indexPause = 300;

/** Lets whatever stands on the page find every database of the workspace and change it. */
export function OpenDatabases({ children }: { children: ReactNode }) {
  const { store, actions, pages } = useScreen();
  const [index, setIndex] = useState(() => indexDatabases(pages()));
  useEffect(() => {
    let indexed = pages();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = store.subscribe(() => {
      if (pages() === indexed) return;
      indexed = pages();
      clearTimeout(timer);
      // Names and places may be a moment old; nothing is written from here.
      timer = setTimeout(() => setIndex(indexDatabases(indexed)), indexPause);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [store, pages]);

  const [databaseActions] = useState(
    (): DatabaseActions => ({
      updateDatabase: actions.updateDatabase,
      openRow: actions.openRow,
      moveDatabase: actions.moveDatabase,
    }),
  );
  return (
    <DatabaseIndexContext value={index}>
      <DatabaseActionsContext value={databaseActions}>{children}</DatabaseActionsContext>
    </DatabaseIndexContext>
  );
}
