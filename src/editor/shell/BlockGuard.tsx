import { Component, type ReactNode } from "react";
import { Button } from "../../ui/Button.tsx";

/** Keeps a block that fails, or whose code could not be loaded, from taking the page with it. */
export class BlockGuard extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError(): { hasFailed: boolean } {
    return { hasFailed: true };
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <div className="failed-block" role="alert">
        <span>This block could not be shown.</span>
        <Button variant="quiet" onClick={() => this.setState({ hasFailed: false })}>
          Try again
        </Button>
      </div>
    );
  }
}
