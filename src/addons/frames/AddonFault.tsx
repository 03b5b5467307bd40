import { Component, type ReactNode } from "react";

interface AddonFaultProps {
  /** The add-on, or its view. */
  name: string;
  children: ReactNode;
  /** What stands there instead, with a way to try again. */
  fallback(error: Error, retry: () => void): ReactNode;
}

/** Keeps what an add-on's component throws within its own frame. */
export class AddonFault extends Component<AddonFaultProps, { error: Error | null }> {
  override state = { error: null };

  static getDerivedStateFromError(error: unknown) {
    return { error: error instanceof Error ? error : new Error(String(error)) };
  }

  override componentDidCatch(error: unknown): void {
    console.error(`${this.props.name} crashed`, error);
  }

  override render(): ReactNode {
    const { error } = this.state;
    return error ? this.props.fallback(error, () => this.setState({ error: null })) : this.props.children;
  }
}
