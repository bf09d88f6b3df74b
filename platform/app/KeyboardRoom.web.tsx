import type { ReactNode } from 'react';

// A browser's window ends where the keyboard begins.
export { useWindowDimensions as useWindowRoom } from 'react-native';

export const KeyboardRoom = ({ children }: { children: ReactNode }): ReactNode => children;
