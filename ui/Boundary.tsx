import { Component, type ReactElement, type ReactNode } from 'react';
import { restartFor } from '@/lib/device/errors';
import { ErrorScreen } from './ErrorScreen';

type State = { error?: Error };

/** Keeps a screen's failure to itself: header, tabs and the way back stay. Only a class can catch it. */
export class Boundary extends Component<{ children: ReactNode }, State> {
  state: State = {};

  static getDerivedStateFromError = (thrown: unknown): State => ({
    error: thrown instanceof Error ? thrown : new Error(String(thrown)),
  });

  render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return <ErrorScreen error={error} retry={() => restartFor(error) || this.setState({ error: undefined })} />;
  }
}

/** The `screenLayout` of the stack. */
export const bounded = ({ children }: { children: ReactElement }) => <Boundary>{children}</Boundary>;
