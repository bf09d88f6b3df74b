/*
 * Checks on which side of its trigger a menu opens and how it is kept inside the window.
 */
import { placeOptionMenu } from './optionMenuPlacement';

const selector = { minWidth: 220, heightLimits: [210, 360] as const, roomWanted: 300 };
const phone = { width: 400, height: 800 };

test('the menu hangs under its trigger while there is room', () => {
  // Below are 800 - 100 - 40 - 8 = 652, more than the 300 wanted, so the top is 100 + 40 + 4.
  const trigger = { x: 20, y: 100, width: 300, height: 40 };
  expect(placeOptionMenu({ ...selector, window: phone, trigger })).toEqual({
    left: 20,
    width: 300,
    maxHeight: 360,
    top: 144,
  });
});

test('it stands on the trigger when there is more room above', () => {
  // Only 52 are left below and 700 above: the bottom is 800 - 700 + 4.
  const trigger = { x: 20, y: 700, width: 300, height: 40 };
  expect(placeOptionMenu({ ...selector, window: phone, trigger })).toMatchObject({ bottom: 104 });
});

test('it stays inside the window at the right edge and on a low screen', () => {
  const trigger = { x: 350, y: 60, width: 40, height: 40 };
  expect(placeOptionMenu({ ...selector, window: phone, trigger }).left).toBe(400 - 232);
  expect(placeOptionMenu({ ...selector, window: { width: 400, height: 320 }, trigger })).toMatchObject({
    maxHeight: 280,
    top: 28,
  });
  // 162 below against 180 above turns the menu upward; its height of 350 then limits the bottom to
  // 390 - 350 - 12 = 28.
  const lowTrigger = { x: 20, y: 180, width: 300, height: 40 };
  expect(
    placeOptionMenu({ ...selector, window: { width: 844, height: 390 }, trigger: lowTrigger }),
  ).toMatchObject({ maxHeight: 350, bottom: 28 });
});
