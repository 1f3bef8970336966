import { Component, type ReactElement, type ReactNode } from 'react';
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
    return error ? (
      <ErrorScreen error={error} retry={() => this.setState({ error: undefined })} />
    ) : (
      this.props.children
    );
  }
}

/** The `screenLayout` of the stack and of the tabs. */
export const bounded = ({ children }: { children: ReactElement }) => <Boundary>{children}</Boundary>;
