/** Hears the keys of a till with a keyboard. A phone's app hears none outside its fields. */
export function usePageKey(_key: string, _onPress: () => void): void {}

/** Whether somebody may type without a keyboard on the screen. */
export const hasKeyboard = (): boolean => false;
