import { keyValueStore } from '@/platform/storage/keyValueStore';
import { getPrinterSettings, savePrinterSettings } from './printerSettings';

const branch = { businessId: 'b1', branchId: 'main' };
const KEY = 'korvel.printerSettings.v1';

test('an older design loses three fields once, and keeps what is switched on later', async () => {
  const old = {
    printMode: 'browser',
    receiptTemplate: { paperSize: '80mm', fields: { transactionNumber: true, phone: false } },
  };
  await keyValueStore.setItem(`${KEY}:b1:main`, JSON.stringify(old));
  const { printMode, receiptWidth, receiptTemplate } = await getPrinterSettings(branch);
  expect([printMode, receiptWidth]).toEqual(['android_native', '58mm']);
  expect(receiptTemplate.fields).toEqual({
    transactionNumber: false,
    transactionBarcode: false,
    productSku: false,
    phone: false,
  });
  const fields = { transactionNumber: true };
  await savePrinterSettings({ receiptTemplate: { paperSize: '80mm', fields } }, undefined, branch);
  expect((await getPrinterSettings(branch)).receiptTemplate.fields).toEqual(fields);
});

test("a branch starts from the device's settings, and quick changes all count", async () => {
  await savePrinterSettings({ receiptWidth: '80mm' });
  expect((await getPrinterSettings(branch)).receiptWidth).toBe('80mm');
  expect(await keyValueStore.getItem(`${KEY}:b1:main`)).toBeNull();
  await Promise.all(
    ['h', 'http://a', 'http://a.local'].map((independentDrawerUrl) =>
      savePrinterSettings({ independentDrawerUrl }, undefined, branch),
    ),
  );
  await savePrinterSettings({ receiptWidth: '58mm' });
  expect(await getPrinterSettings(branch)).toMatchObject({
    receiptWidth: '80mm',
    independentDrawerUrl: 'http://a.local',
  });
});
