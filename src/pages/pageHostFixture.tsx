/*
 * Mounts a real page view for tests, with the workspace held in React state. Each drawing copies
 * the current state and its setters onto the host object, so a test can read and change from
 * outside what the component holds. A host must be opened and drawn before its workspace or page
 * is read.
 */
import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { indexDatabases } from "../model/databaseIndex.ts";
import { withPage } from "../model/pageMap.ts";
import type { Page, Workspace } from "../model/records.ts";
import { DatabaseIndexContext } from "../seams/workspaceContexts.ts";
import { PageView } from "./view/PageView.tsx";
import type { PageViewProps } from "./view/pageViewProps.ts";

/** A host as small as can be: it keeps the workspace and shows one of its pages. */
export class TestHost {
  readonly #root: Root;
  workspace!: Workspace;
  pageId = "";
  show: (pageId: string) => void = () => {};
  /** Somebody else changes a page. */
  change: (page: Page) => void = () => {};

  constructor() {
    const element = document.createElement("div");
    document.body.replaceChildren(element);
    this.#root = createRoot(element);
  }

  get page(): Page {
    return this.workspace.pages[this.pageId] as Page;
  }

  open(workspace: Workspace, pageId: string, props: Partial<PageViewProps> = {}): void {
    // Made anew by every call of open, so React sees another component type and mounts it with
    // fresh state instead of keeping the former workspace.
    const Host = () => {
      const [current, setCurrent] = useState(workspace);
      const [shownId, setShownId] = useState(pageId);
      this.workspace = current;
      this.pageId = shownId;
      this.show = setShownId;
      // Builds on the latest state, so several changes before the next drawing do not overwrite
      // each other.
      this.change = (page) => setCurrent((last) => withPage(last, page));
      const page = current.pages[shownId];
      if (!page) return null;
      return (
        <div style={{ display: "flex", blockSize: "100vh" }}>
          <DatabaseIndexContext value={indexDatabases(current.pages)}>
            <PageView
              page={page}
              workspace={current}
              onUpdate={(next) => setCurrent((last) => withPage(last, next))}
              onSelectPage={setShownId}
              onCreateSubpage={() => ""}
              onDelete={() => {}}
              onDuplicate={() => {}}
              onToggleFavorite={() => {}}
              {...props}
            />
          </DatabaseIndexContext>
        </div>
      );
    };
    // Drawing may happen after this returns, so tests have to wait for it before they use the
    // fields.
    this.#root.render(<Host />);
  }

  close(): void {
    this.#root.unmount();
  }
}
