import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';
import { type ReactElement, Suspense } from 'react';
import { StyleSheet } from 'react-native';
import { LegalScreen } from '@/apps/korvel/screens/legal/LegalScreen';
import { ZandoroHomeScreen } from '@/apps/launcher/ZandoroHomeScreen';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { contrast, READABLE } from '@/ui/planner/readableInk';
import { themes } from '@/ui/planner/themes';
import { AppProvider } from './AppProvider';
import { AccountDeletionScreen } from './screens/AccountDeletionScreen';
import { AccountsScreen } from './screens/AccountsScreen';
import { AddTransactionScreen } from './screens/AddTransactionScreen';
import { DashboardScreen } from './screens/DashboardScreen';
import { DataExportScreen } from './screens/DataExportScreen';
import { LoginScreen } from './screens/LoginScreen';
import { MoreScreen } from './screens/MoreScreen';
import { PlannerScreen } from './screens/PlannerScreen';
import { ProfileScreen } from './screens/ProfileScreen';
import { ReportsScreen } from './screens/ReportsScreen';
import { ReviewTransactionsScreen } from './screens/ReviewTransactionsScreen';
import { SettingsScreen } from './screens/SettingsScreen';
import { SignupScreen } from './screens/SignupScreen';
import { keepChosenLook } from './state/chosenLook';

async function open(page: ReactElement) {
  await renderAsync(
    <Suspense>
      <AppProvider>{page}</AppProvider>
    </Suspense>,
  );
}

type Node = ReturnType<typeof screen.toJSON> | string;

/** Every text with its colour and that of what lies behind it. */
function textsOf(
  node: Node | Node[],
  ground = '',
  ink = '',
): Array<[text: string, ink: string, ground: string]> {
  if (Array.isArray(node)) return node.flatMap((one) => textsOf(one, ground, ink));
  if (typeof node === 'string') return [[node, ink, ground]];
  // Logos are pictures.
  if (!node || node.type.startsWith('RNSVG')) return [];
  const { backgroundColor = 'transparent', color = ink } = StyleSheet.flatten(node.props.style) ?? {};
  const behind = backgroundColor === 'transparent' ? ground : backgroundColor;
  return textsOf(node.children ?? [], behind, color);
}

test.each(themes.map(({ id }) => id))('every text of the planner can be read in %s', async (themeId) => {
  keepChosenLook('themeId', themeId);
  await open(
    <>
      <DashboardScreen />
      <AccountsScreen />
      <AddTransactionScreen />
      <PlannerScreen />
      <ReportsScreen />
      <MoreScreen />
      <ReviewTransactionsScreen />
      <ProfileScreen />
      <SettingsScreen />
      <LoginScreen />
      <AccountDeletionScreen />
      <DataExportScreen />
      <LegalScreen type="terms" />
      <ZandoroHomeScreen />
    </>,
  );
  const texts = textsOf(screen.toJSON());
  expect(texts.length).toBeGreaterThan(200);
  expect(texts.filter(([, ink, ground]) => contrast(ink, ground) < READABLE)).toEqual([]);
});

test('what was entered is gone when the planner opens again, which the page says before; the colours stay', async () => {
  const page = (
    <>
      <AddTransactionScreen />
      <SettingsScreen />
      <DashboardScreen />
    </>
  );
  await open(page);
  expect(screen.getAllByText(/kept only while the planner is open/)).not.toEqual([]);
  await fireEventAsync.press(screen.getByText('Ocean Blue'));
  await fireEventAsync.changeText(screen.getByLabelText('Amount'), '1,250.50');
  await fireEventAsync.press(screen.getByText('Expense'));
  expect(screen.getByText('₱9,100.50')).toBeTruthy();
  await screen.unmountAsync();
  await open(page);
  expect(screen.getByText('₱7,850')).toBeTruthy();
  expect(screen.getByText(/^Ocean Blue palette/)).toBeTruthy();
});

test.each(['12 50', '-20', '0'])('an amount of "%s" is not guessed at', async (amount) => {
  await open(
    <>
      <AddTransactionScreen />
      <DashboardScreen />
    </>,
  );
  await fireEventAsync.changeText(screen.getByLabelText('Amount'), amount);
  await fireEventAsync.press(screen.getByText('Expense'));
  expect(screen.getByText('Write the amount like 350 or 1,250.50.')).toBeTruthy();
  expect(screen.getByText('₱7,850')).toBeTruthy();
});

test('a new account begins without a password that others know, and a refusal says why', async () => {
  jest.replaceProperty(buildSettings.plannerDemo, 'password', 'everybody-has-it');
  await open(<SignupScreen />);
  expect(screen.queryByDisplayValue('everybody-has-it')).toBeNull();
  await fireEventAsync.press(screen.getByText('Create account'));
  expect(await screen.findByText('Online login is not configured on this device.')).toBeTruthy();
});

test('somebody without the address of the login finds it', async () => {
  renderRouter({ profile: ProfileScreen, 'auth/login': LoginScreen }, { initialUrl: '/profile' });
  await fireEventAsync.press(screen.getByText('Login'));
  expect(screen.getByText('Forgot password')).toBeTruthy();
});

test('a receipt that was read wrong counts as it was put right', async () => {
  await open(
    <>
      <ReviewTransactionsScreen />
      <DashboardScreen />
    </>,
  );
  const pressFirst = async (label: string) => {
    const [first] = screen.getAllByText(label);
    if (first) await fireEventAsync.press(first);
  };
  const warning = /^Possible duplicate/;
  expect(screen.getAllByText(warning)).toHaveLength(1);
  await pressFirst('Edit');
  await fireEventAsync.changeText(screen.getByLabelText('Amount'), '3,500');
  await fireEventAsync.press(screen.getByText('Save'));
  expect(screen.queryByText(warning)).toBeNull();
  await pressFirst('Confirm');
  expect(screen.getByText('₱11,350')).toBeTruthy();
  expect(screen.getAllByText('Confirm')).toHaveLength(2);
});
