import { render, screen } from '@testing-library/react-native';
import { AppText } from './AppText';
import { ScreenShownContext } from './context/screenShown';
import { ModalLayer } from './ModalLayer';

test('a layer lies over its own page alone, and over that again after Back', async () => {
  const shop = (isShown: boolean) => (
    <ScreenShownContext value={isShown}>
      <ModalLayer visible name="Customer" closeName="Close" onClose={() => undefined}>
        <AppText>Owed on account</AppText>
      </ModalLayer>
    </ScreenShownContext>
  );
  const app = await render(shop(true));
  for (const isShown of [false, true]) {
    await app.rerender(shop(isShown));
    expect(screen.queryAllByText('Owed on account')).toHaveLength(Number(isShown));
  }
});
