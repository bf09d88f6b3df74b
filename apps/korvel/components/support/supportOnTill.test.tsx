import { screen } from '@testing-library/react-native';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { openScreen } from '@/apps/korvel/testing/openScreen';

const floats = () => screen.queryByA11yHint(/^Drag to the Hide target/) !== null;

test.each([
  ['/korvel/pos', 360, false],
  ['/korvel/customers', 1024, false],
  ['/korvel/dashboard', 360, true],
])('on %s, %i wide, the chat floats over the page: %s', async (path, width, isFloating) => {
  await openScreen(<KorvelShell {...{ role: 'owner' }} fillHeight showHeader />, {
    path,
    size: { width, height: 740 },
  });
  expect(await screen.findByRole('button', { name: 'Open support chat' })).toBeTruthy();
  expect(floats()).toBe(isFloating);
});
