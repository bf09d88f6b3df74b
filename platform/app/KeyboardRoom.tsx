import { type ReactNode, useContext, useState, useSyncExternalStore } from 'react';
import { Keyboard, Platform, StyleSheet, TextInput, useWindowDimensions, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { bringIntoSight } from '@/platform/page/bringIntoSight';
import { keyboardTop } from './keyboardTop';

// Android keeps the field in sight by itself when what it scrolls in gets lower. An iPhone's page is told of its new height by the
// system, and has it only once the keyboard stands.
if (Platform.OS === 'ios') {
  Keyboard.addListener('keyboardDidShow', () => {
    const field = TextInput.State.currentlyFocusedInput();
    if (field) bringIntoSight(field);
  });
}

const useKeyboardTop = () => useSyncExternalStore(keyboardTop.subscribe, keyboardTop.now);

/** The size of the window without what the keyboard covers of it. */
export function useWindowRoom(): { width: number; height: number } {
  const { width, height } = useWindowDimensions();
  const top = useKeyboardTop();
  return { width, height: Math.min(height, top ?? height) };
}

/** A whole window that ends where the keyboard begins: both systems lay it over the app, and leave the window as high as it was. */
export function KeyboardRoom({ children }: { children: ReactNode }) {
  const top = useKeyboardTop();
  const window = useWindowDimensions();
  const [height = window.height, setHeight] = useState<number>();
  const covered = top === undefined ? 0 : Math.max(0, height - top);
  const insets = useContext(SafeAreaInsetsContext);
  return (
    // The keyboard has the phone's lower edge then, and keeps clear of it.
    <SafeAreaInsetsContext value={insets && covered > 0 ? { ...insets, bottom: 0 } : insets}>
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.room, { paddingBottom: covered }]}
      >
        {children}
      </View>
    </SafeAreaInsetsContext>
  );
}

const styles = StyleSheet.create({ room: { flex: 1 } });
