declare module 'react-native-web/dist/exports/StyleSheet' {
  /** Answers the names of rules, and what is written into the element itself. */
  function StyleSheet(styles: unknown, options?: object): [string, object | undefined];
  namespace StyleSheet {
    function create(styles: Record<string, object>): Record<string, object>;
  }
  export default StyleSheet;
}

declare module 'react-dom' {
  export function flushSync<T>(work: () => T): T;
}

declare module 'expo-router/build/qualified-entry' {
  export const App: import('react').ComponentType;
}
