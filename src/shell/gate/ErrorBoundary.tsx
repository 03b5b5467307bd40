import { Component, type ReactNode } from "react";
import { Button } from "../../ui/Button.tsx";
import { LogoMark } from "../../ui/brand/Logo.tsx";
import "./gate.css";

interface ErrorBoundaryProps {
  children: ReactNode;
  /** Shown in place of a part that crashed; the whole screen gets a way to reload. */
  fallback?: (retry: () => void) => ReactNode;
  /** What is shown, such as a page; a failure ends with the thing that caused it. */
  subject?: unknown;
}

/** Keeps a crash to the part in which it happened. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidUpdate({ subject }: ErrorBoundaryProps): void {
    if (this.state.failed && subject !== this.props.subject) this.setState({ failed: false });
  }

  override componentDidCatch(error: unknown): void {
    console.error("A part of the interface failed", error);
  }

  override render(): ReactNode {
    const { children, fallback } = this.props;
    if (!this.state.failed) return children;
    if (fallback) return fallback(() => this.setState({ failed: false }));
    return (
      <main className="launch-screen">
        <LogoMark />
        <h1>Something went wrong.</h1>
        <p>Your pages are saved. Reload to pick up where you left off.</p>
        <Button variant="primary" onClick={() => window.location.reload()}>
          Reload Ruvel
        </Button>
      </main>
    );
  }
}
