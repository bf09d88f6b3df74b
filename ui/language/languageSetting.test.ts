import type * as Setting from './languageSetting';

test.each([
  ['en-PH', 'filipino'],
  ['fil-US', 'filipino'],
  ['tl', 'filipino'],
  ['en-US', 'english'],
  [null, 'english'],
])('a device set to %s starts in %s', (tag, language) => {
  jest.isolateModules(() => {
    jest.doMock('@/platform/device/locale', () => ({ deviceLocaleTag: () => tag }));
    const { getKorvelLanguage } = require('./languageSetting') as typeof Setting;
    expect(getKorvelLanguage()).toBe(language);
  });
});
