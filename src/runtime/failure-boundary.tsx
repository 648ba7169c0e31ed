import { Component, type ReactNode } from 'react';

interface FailureBoundaryProps {
  /** What shows in place of children that couldn't be drawn; `retry` draws them again. */
  failed: (retry: () => void, error: unknown) => ReactNode;
  children: ReactNode;
}

/** An error boundary: keeps what can't be drawn from taking everything around it along. */
export class FailureBoundary extends Component<FailureBoundaryProps, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  retry = () => this.setState({ failure: undefined });

  override render() {
    const { failure } = this.state;
    return failure ? this.props.failed(this.retry, failure.error) : this.props.children;
  }
}
