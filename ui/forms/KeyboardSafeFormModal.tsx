import type { ReactNode } from 'react';

export interface KeyboardSafeFormModalProps {
  visible: boolean;
  title: string;
  subtitle?: string;
  /** Asked to close: the caller sets `visible`. */
  onClose: () => void;
  children?: ReactNode;
  /** The form's actions, under the body. */
  footer?: ReactNode;
  /** Stays in place while the body scrolls. */
  pinnedHeader?: ReactNode;
  headerRight?: ReactNode;
  testID?: string;
  /** Never a full-screen sheet, however narrow the window. */
  alwaysFloating?: boolean;
  scrollEnabled?: boolean;
  maxWidth?: number;
  preferredHeight?: number;
  centered?: boolean;
}

export function KeyboardSafeFormModal({ children }: KeyboardSafeFormModalProps): ReactNode {
  return children;
}
