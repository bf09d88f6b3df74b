import { screen } from '@testing-library/react-native';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { openScreen } from '@/apps/korvel/testing/openScreen';

const floats = () => screen.queryByA11yHint(/^Drag to the Hide target/) !== null;

test.each([
  ['/korvel/pos', false],
  ['/korvel/customers', true],
])('on %s the chat floats over the page: %s', async (path, isFloating) => {
  await openScreen(<KorvelShell {...{ role: 'owner' }} fillHeight showHeader />, {
    path,
    size: { width: 360, height: 740 },
  });
  expect(await screen.findByRole('button', { name: 'Open support chat' })).toBeTruthy();
  expect(floats()).toBe(isFloating);
});
