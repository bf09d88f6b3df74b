import { besideEachOther } from './besideEachOther';

const at = (startTime: string, endTime: string) => ({ startTime, endTime });

test('visits of one hour share the width of their day, and whoever comes after them has all of it', () => {
  const placed = besideEachOther([
    at('11:00', '12:00'),
    at('09:00', '09:40'),
    at('09:30', '10:00'),
    at('09:40', '10:00'),
  ]);
  expect(placed.map(({ item, left, width }) => [item.startTime, left, width])).toEqual([
    ['09:00', 0, 0.5],
    ['09:30', 0.5, 0.5],
    ['09:40', 0, 0.5],
    ['11:00', 0, 1],
  ]);
});
