import { X } from "lucide-react";
import { type CSSProperties, type KeyboardEventHandler, type ReactNode, useId, useRef } from "react";
import { createPortal } from "react-dom";
import { focusableIn, useHeldFocus } from "../focus.ts";
import { IconButton } from "../IconButton.tsx";
import { useLayer } from "../layers.ts";
import { useKeyboardEdge } from "../useKeyboardEdge.ts";
import "./dialog.css";

export interface DialogProps {
  title: string;
  /** The title holds a text that the person wrote. */
  hasOwnTitle?: boolean;
  /** A small line above the title. */
  kicker?: string;
  /** Absent for a dialog that only its own buttons may end. */
  onClose?(): void;
  children: ReactNode;
  /** Buttons in the last line. */
  footer?: ReactNode;
  width?: number;
  className?: string;
  /** Draws the content alone, for dialogs with a head of their own; the title still names it. */
  bare?: boolean;
  /** Gets every key pressed while the focus is in the dialog, also on its empty parts. */
  onKeyDown?: KeyboardEventHandler;
}

/** What only can be read scrolls by the arrows, once the Tab key leads into it. */
function letKeysScroll(body: HTMLElement | null): void {
  if (body && focusableIn(body).length === 0) body.tabIndex = 0;
}

/** A window over the page. It holds the focus, and closes on Escape and on a press beside it. */
export function Dialog({
  title,
  hasOwnTitle,
  kicker,
  onClose,
  children,
  footer,
  width = 480,
  className,
  bare = false,
  onKeyDown,
}: DialogProps) {
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const kickerId = useId();
  const keyboard = useKeyboardEdge();
  useLayer(() => onClose?.());
  useHeldFocus(box);

  return createPortal(
    <div
      className="modal-backdrop"
      role="presentation"
      style={{ "--keyboard": `${keyboard}px` } as CSSProperties}
      onMouseDown={(event) => {
        if (event.target === event.currentTarget) onClose?.();
      }}
    >
      <div
        ref={box}
        role="dialog"
        aria-modal="true"
        aria-labelledby={bare ? undefined : kicker ? `${kickerId} ${titleId}` : titleId}
        aria-label={bare ? title : undefined}
        tabIndex={-1}
        className={["dialog", className].filter(Boolean).join(" ")}
        style={{ maxInlineSize: width }}
        onKeyDown={onKeyDown}
      >
        {bare ? (
          children
        ) : (
          <>
            <header className="dialog-head">
              <div className="dialog-titles">
                {kicker && (
                  <p id={kickerId} className="dialog-kicker">
                    {kicker}
                  </p>
                )}
                <h2 id={titleId} dir={hasOwnTitle ? "auto" : undefined}>
                  {title}
                </h2>
              </div>
              {onClose && <IconButton icon={X} label="Close" onClick={onClose} />}
            </header>
            <div className="dialog-body" ref={letKeysScroll}>
              {children}
            </div>
            {footer && <footer className="dialog-foot">{footer}</footer>}
          </>
        )}
      </div>
    </div>,
    document.body,
  );
}
