import { connectDeviceRoute, pairingRoute } from './connectionLinks';

const pair = 'a1_-'.repeat(10);
const ot = `quimbex://korvel/device-connect?pair=${pair}&seat=order_taker&proof=123456`;

test.each([
  [
    `https://any.example/korvel/owner-connect?pair=${pair}&purpose=monitor&next=https://evil.example`,
    `/korvel/owner-connect?pair=${pair}&purpose=monitor`,
  ],
  [` ${ot} `, `/korvel/device-connect?pair=${pair}&seat=order_taker&proof=123456`],
  [`http://any.example/korvel/owner-connect?pair=${pair}`, undefined],
  [`https://any.example/korvel/owner-connect/?pair=${pair}`, undefined],
  [`https://any.example/korvel/settings?pair=${pair}`, undefined],
  [`https://any.example/korvel/owner-connect?pair=${pair.toUpperCase()}`, undefined],
  [`https://any.example/korvel/owner-connect?pair=${pair.slice(0, 29)}`, undefined],
  [`javascript:alert('${pair}')`, undefined],
  ['4800016641503', undefined],
])('%s leads to %s', (link, route) => {
  if (route) expect(connectDeviceRoute(link)).toBe(route);
  else expect(() => connectDeviceRoute(link)).toThrow(/QR/);
});

test('the order takers’ app opens its own codes alone', () => {
  expect(pairingRoute(ot)).toBe(`/korvel/device-connect?pair=${pair}&seat=order_taker&proof=123456`);
  for (const link of [
    ot.replace('quimbex://korvel', 'https://any.example/korvel'),
    ot.replace('order_taker', 'kitchen_display'),
    ot.replace('123456', '12345'),
  ]) {
    expect(() => pairingRoute(link)).toThrow(/QR/);
  }
});
