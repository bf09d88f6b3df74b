import { deflateSync } from 'node:zlib';
import { nativeModules } from '@/platform/device/nativeModules';
import { testImages } from '@/platform/testing/images';
import { SimulatedPrinter } from '@/platform/testing/simulatedPrinter';
import { printBluetoothReceipts } from './bluetoothReceipt';
import { asBlackDots, greyPictureOf } from './thermal/greyPicture';

/** A PNG whose rows are given with their filters. */
function png(
  width: number,
  kind: number,
  rows: number[][],
  more: Array<[string, number[]]> = [],
): Uint8Array {
  const chunk = (name: string, content: Uint8Array) => {
    const head = Buffer.alloc(8);
    head.writeUInt32BE(content.length);
    head.write(name, 4, 'latin1');
    return Buffer.concat([head, content, Buffer.alloc(4)]);
  };
  const size = Buffer.alloc(13);
  size.writeUInt32BE(width);
  size.writeUInt32BE(rows.length, 4);
  size.set([8, kind], 8);
  return new Uint8Array(
    Buffer.concat([
      Buffer.alloc(8),
      chunk('IHDR', size),
      ...more.map(([name, content]) => chunk(name, Uint8Array.from(content))),
      chunk('IDAT', deflateSync(Uint8Array.from(rows.flat()))),
      chunk('IEND', new Uint8Array()),
    ]),
  );
}

test.each<[string, Uint8Array, number[]]>([
  [
    'each filter',
    png(2, 0, [
      [0, 10, 20],
      [1, 10, 20],
      [2, 5, 5],
      [3, 5, 5],
      [4, 5, 5],
    ]),
    [10, 20, 10, 30, 15, 35, 12, 28, 17, 33],
  ],
  ['see-through black as paper', png(2, 6, [[0, 0, 0, 0, 0, 0, 0, 0, 255]]), [255, 0]],
  ['a palette', png(2, 3, [[0, 1, 0]], [['PLTE', [0, 0, 0, 200, 200, 200]]]), [200, 0]],
])('a picture with %s is read', (_name, picture, dots) => {
  expect([...greyPictureOf(picture).dots]).toEqual(dots);
});

test('grey becomes as many black dots as it is dark', () => {
  const picture = { width: 40, height: 40, dots: new Uint8Array(1600).fill(191) };
  const isBlack = asBlackDots(picture);
  const count = Array.from({ length: 1600 }, (_, at) => isBlack(at % 40, Math.floor(at / 40))).filter(
    Boolean,
  );
  expect(count.length / 1600).toBeCloseTo(0.25, 1);
});

test('the logo stands on top of the receipt, and one that cannot be read holds up nothing', async () => {
  const printer = new SimulatedPrinter();
  nativeModules.receiptPrinter = printer;
  testImages.add(
    'file:///logo.png',
    { width: 100, height: 50 },
    png(24, 0, Array(24).fill([0, ...Array(24).fill(0)])),
  );
  const sale = {
    id: 's1',
    items: [],
    payments: [],
    createdAt: 0,
    total: 0,
    subtotal: 0,
    status: 'completed',
  } as never;
  const profile = { businessId: 'b', businessName: 'Kape' };
  const options = { openDrawer: false, width: '58mm' } as const;
  await printBluetoothReceipts([sale], { ...options, profile: { ...profile, logoUrl: 'file:///logo.png' } });
  expect(printer.paper()).toMatch(/^ \| +\[24 x 24\]/);
  printer.tearOff();
  await printBluetoothReceipts([sale], { ...options, profile: { ...profile, logoUrl: 'file:///gone.png' } });
  expect(printer.paper()).toMatch(/^2\| +K a p e/);
});
