import { bendUnitsWhere, countedUnit } from './countedUnit';

test('a unit bends with its number, where the language does so', () => {
  const counted: ReadonlyArray<[number, string]> = [
    [1, 'bottle'],
    [0.5, 'bottle'],
    [48, 'bottle'],
    [0, 'box'],
    [-3, 'Box'],
    [20, 'kg'],
    [7, 'tali'],
  ];
  const said = () => counted.map(([quantity, unit]) => countedUnit(quantity, unit));
  expect(said()).toEqual(['bottle', 'bottle', 'bottles', 'boxes', 'Boxes', 'kg', 'tali']);
  bendUnitsWhere(() => false);
  expect(said()).toEqual(counted.map(([, unit]) => unit));
});
