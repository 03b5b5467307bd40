import { TriangleAlert } from "lucide-react";
import { createPortal } from "react-dom";
import { AddonIcon } from "../../pages/palette/AddonIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { Spinner } from "../../ui/Spinner.tsx";
import { useAddonView } from "../host/addonState.ts";
import { AddonFault } from "./AddonFault.tsx";
import { useAddonTheme } from "./useAddonTheme.ts";
import "./addonFrames.css";

interface AddonViewHostProps {
  viewKey: string;
  params?: unknown;
  /** The element in the title bar that says what is on the screen. */
  toolbarSlot: HTMLElement | null;
  /** Shows the page behind the view again. */
  onClose(): void;
}

/** With the page went what had the focus. The view takes it, so that keys scroll there. */
function takeFocus(view: HTMLElement | null): void {
  if (document.activeElement === document.body) view?.focus({ preventScroll: true });
}

/** The frame of an add-on's view, in the place of a page. */
export function AddonViewHost({ viewKey, params, toolbarSlot, onClose }: AddonViewHostProps) {
  const theme = useAddonTheme();
  const view = useAddonView(viewKey);
  const back = <Button onClick={onClose}>Back to the page</Button>;
  if (view === null)
    return (
      <main className="empty-screen" aria-busy="true">
        <Spinner size={28} />
        {back}
      </main>
    );
  if (!view) {
    return (
      <main className="empty-screen">
        <TriangleAlert size={28} />
        <h1>This view is not available</h1>
        <p>Its add-on is turned off or still loading.</p>
        {back}
      </main>
    );
  }
  const { Render, title, iconUrl } = view;
  return (
    <AddonFault
      key={viewKey}
      name={title}
      fallback={(error, retry) => (
        <main className="empty-screen">
          <TriangleAlert size={28} />
          <h1>{`${title} stopped working`}</h1>
          <p translate="no">{error.message}</p>
          <div className="launch-buttons">
            <Button variant="primary" onClick={retry}>
              Try again
            </Button>
            {back}
          </div>
        </main>
      )}
    >
      {toolbarSlot &&
        createPortal(
          <span className="addon-view-name">
            {iconUrl && <AddonIcon url={iconUrl} size={16} />}
            {title}
          </span>,
          toolbarSlot,
        )}
      <main ref={takeFocus} className="addon-view" data-addon-view={viewKey} tabIndex={-1}>
        <Render theme={theme} params={params as never} close={onClose} />
      </main>
    </AddonFault>
  );
}
