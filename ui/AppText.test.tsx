import { render, renderHook, screen, waitFor } from '@testing-library/react-native';
import { act } from 'react';
import { View } from 'react-native';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { AppText } from './AppText';
import { businessTextDefaults, TextDefaultsContext } from './context/textDefaults';
import { useKorvelLanguage } from './language/languageSetting';
import { TextThemeProvider } from './planner/textTheme';
import { darkEmerald } from './planner/themes';

test('an older install’s choice is read once, and every text follows it', async () => {
  await keyValueStore.setItem('korvel.language', 'taglish');
  render(
    <View>
      <AppText>Save</AppText>
      <AppText>{3} items</AppText>
      <AppText translate={false}>Cancel</AppText>
    </View>,
  );
  await waitFor(() => expect(screen.getByText('I-save')).toBeTruthy());
  // Composed pieces and texts that asked for it stay as written.
  expect(screen.getByText('3 items')).toBeTruthy();
  expect(screen.getByText('Cancel')).toBeTruthy();
});

test('a change of language reaches all texts at once and is kept', async () => {
  const { getByText } = render(<AppText>Save</AppText>);
  const { result } = renderHook(() => useKorvelLanguage());
  act(() => result.current.setLanguage('english'));
  expect(getByText('Save')).toBeTruthy();
  expect(result.current.t('language')).toBe('Language');
  act(() => result.current.setLanguage('taglish'));
  expect(getByText('I-save')).toBeTruthy();
  expect(result.current).toMatchObject({ language: 'filipino', ready: true });
  await waitFor(async () => expect(await keyValueStore.getItem('korvel.language')).toBe('filipino'));
});

test('a text without a colour can be read on business screens and in the planner', () => {
  render(
    <TextDefaultsContext value={businessTextDefaults}>
      <AppText translate={false}>Utang</AppText>
      <TextThemeProvider theme={darkEmerald}>
        <AppText translate={false} muted>
          Budget
        </AppText>
      </TextThemeProvider>
    </TextDefaultsContext>,
  );
  expect(screen.getByText('Utang')).toHaveStyle({ color: '#10231C' });
  expect(screen.getByText('Budget')).toHaveStyle({ color: darkEmerald.colors.muted });
});
