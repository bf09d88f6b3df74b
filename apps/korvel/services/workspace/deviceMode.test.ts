import { nativeModules } from '@/platform/device/nativeModules';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openTestWebPage, webPage } from '@/platform/testing/webPage';

type DeviceModeModule = typeof import('./deviceMode') & typeof import('./installedVertical');

/** The modules as a new start of the app finds them, on the same device. */
function start(): DeviceModeModule {
  let modules: DeviceModeModule | undefined;
  jest.isolateModules(() => {
    jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
    jest.doMock('@/platform/device/nativeModules', () => ({ nativeModules }));
    jest.doMock('@/platform/page/webPage', () => ({ webPage }));
    modules = { ...require('./deviceMode'), ...require('./installedVertical') };
  });
  return modules as DeviceModeModule;
}

test.each([
  [null, 'auto'],
  ['kitchen', 'auto'],
  ['kitchen_display', 'kitchen_display'],
])('a phone that stored %j starts as %s', async (stored, mode) => {
  if (stored) await keyValueStore.setItem('korvel.deviceMode.v1', stored);
  const device = start();
  expect(device.getDeviceModeSync()).toBe('auto');
  expect(await device.getDeviceMode()).toBe(mode);
  expect(device.getDeviceModeSync()).toBe(mode);
});

test('a mode that is set while the stored one is being read stays', async () => {
  await keyValueStore.setItem('korvel.deviceMode.v1', 'rider');
  const device = start();
  const heard = jest.fn();
  device.subscribeDeviceMode(heard);
  const reading = device.getDeviceMode();
  await device.setDeviceMode('companion');
  expect(await reading).toBe('companion');
  expect(device.getDeviceModeSync()).toBe('companion');
  expect(heard.mock.calls).toEqual([['companion']]);
});

test('a mode that could not be read is read the next time, and nothing is written over it', async () => {
  await keyValueStore.setItem('korvel.deviceMode.v1', 'rider');
  const page = openTestWebPage('https://app.example/korvel');
  const device = start();
  jest.spyOn(keyValueStore, 'getItem').mockRejectedValueOnce(new Error('disk I/O error'));
  expect(await device.getDeviceMode()).toBe('auto');
  expect(page.readLocalStorage('korvel.deviceMode.web.v1')).toBeNull();
  expect(await device.getDeviceMode()).toBe('rider');
});

test('a browser tab is the seat that its address names, and the browser remembers it', async () => {
  await keyValueStore.setItem('korvel.deviceMode.v1', 'auto');
  const page = openTestWebPage('https://app.example/korvel/rider-dispatch?deviceRole=rider');
  expect(start().getDeviceModeSync()).toBe('rider');
  expect(await start().getDeviceMode()).toBe('rider');
  const route = 'korvel.approvedDeviceRoute.web.v1';
  expect(page.readCookie('korvel_device_mode')).toBe('rider');
  expect(page.readLocalStorage(route)).toBe('/korvel/rider-dispatch?standalone=1&deviceRole=rider');

  await start().setDeviceMode('auto');
  expect([page.readCookie('korvel_device_mode'), page.readLocalStorage(route)]).toEqual([null, null]);
});

test('a browser goes on as the edition that it was installed for', () => {
  const page = openTestWebPage('https://app.example/korvel/?installedVertical=agrivet');
  expect(start().readInstalledVertical()).toBe('duvozoz');
  const remembered = page.readLocalStorage('korvel.installed.vertical') ?? '';
  openTestWebPage('https://app.example/korvel/pos').writeLocalStorage(
    'korvel.installed.vertical',
    remembered,
  );
  expect(start().readInstalledVertical()).toBe('duvozoz');
  openTestWebPage('https://app.example/korvel/?installedVertical=lawfirm');
  expect(start().readInstalledVertical()).toBeUndefined();
});

test('the launcher takes the brand of a vertical once, and again after a failure', async () => {
  const setLauncherBrand = jest
    .fn((_id: string) => Promise.resolve())
    .mockRejectedValueOnce(new Error('busy'));
  nativeModules.businessModuleBrand = {
    setLauncherBrand,
    dedicatedModule: 'lawfirm',
    dedicatedDeviceRole: 'rider',
  };
  const device = start();
  await expect(device.applyBusinessModuleLauncherBrand('cafe')).rejects.toThrow('busy');
  await device.applyBusinessModuleLauncherBrand('cafe');
  await device.applyBusinessModuleLauncherBrand('cafe');
  expect(setLauncherBrand).toHaveBeenCalledTimes(2);
  expect([device.getDedicatedBusinessModule(), device.getDedicatedDeviceRole()]).toEqual([
    undefined,
    undefined,
  ]);
});
