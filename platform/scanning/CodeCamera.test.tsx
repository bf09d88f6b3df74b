import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Pressable, Text } from 'react-native';
import { testAppState } from '@/platform/testing/appState';
import CodeCamera from './CodeCamera';

/** What the person answers, and what the device knows by then. */
const device = { answer: false, isGranted: false, canAskAgain: true };

const mockHooks = {
  usePermissions() {
    const [permission, set] = useState({ granted: false, canAskAgain: true });
    const [[ask, look]] = useState(() => {
      const lookAgain = async () => set({ granted: device.isGranted, canAskAgain: device.canAskAgain });
      const askAgain = async () => {
        device.isGranted = device.answer;
        await lookAgain();
      };
      return [askAgain, lookAgain] as const;
    });
    return [permission, ask, look];
  },
};
jest.mock('expo-camera', () => ({
  CameraView: 'CameraView',
  useCameraPermissions: () => mockHooks.usePermissions(),
}));

async function open() {
  render(
    <CodeCamera
      onCode={() => undefined}
      onFailure={() => undefined}
      refused={(ask) => (
        <Pressable onPress={ask}>
          <Text>{ask ? 'Ask again' : 'Settings'}</Text>
        </Pressable>
      )}
    >
      <Text>Picture</Text>
    </CodeCamera>,
  );
  await act(async () => undefined);
}

test('whoever has refused the camera once can allow it where they stand, or in the settings of the device', async () => {
  await open();
  device.answer = true;
  await act(async () => fireEvent.press(screen.getByText('Ask again')));
  screen.getByText('Picture');
  // A browser that can't tell is asked by nobody who comes back to the page.
  device.isGranted = false;
  await act(async () => testAppState.set('active'));
  screen.getByText('Picture');

  Object.assign(device, { answer: false, isGranted: false, canAskAgain: false });
  screen.unmount();
  await open();
  screen.getByText('Settings');
  device.isGranted = true;
  await act(async () => testAppState.set('active'));
  screen.getByText('Picture');
});
