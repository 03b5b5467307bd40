import { useEffect } from "react";
import { desktop } from "../../platform/shell.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import { serveDesktopMcp } from "./serveDesktopMcp.ts";

/** Lets the AI apps on this computer reach the open workspace, in the desktop program. */
export function useDesktopMcpServer(): void {
  const store = useOpenStore();
  useEffect(() => {
    const mcp = desktop()?.mcp;
    return mcp && serveDesktopMcp(mcp, store);
  }, [store]);
}
