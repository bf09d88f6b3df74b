import { canOrder, lessOf, moreOf } from './caseQuantities';

const plenty = { minimumQuantity: 10, orderMultiple: 3, allowPreorder: true, availableToOrder: 0 };
const few = { minimumQuantity: 5, orderMultiple: 5, allowPreorder: false, availableToOrder: 7 };

test('store owners step by whole cases, from the least that is sold to all that there is', () => {
  const steps = (terms: typeof plenty) => {
    const up = [0, 1, 2].reduce<number[]>((all) => [...all, moreOf(terms, all.at(-1) ?? 0)], []);
    const down = [0, 1, 2].reduce<number[]>((all) => [...all, lessOf(terms, all.at(-1) ?? 0)], up.slice(-1));
    return [up, down];
  };
  expect(steps(plenty)).toEqual([
    [12, 15, 18],
    [18, 15, 12, 10],
  ]);
  expect(steps(few)).toEqual([
    [5, 7, 7],
    [7, 5, 0, 0],
  ]);
  expect([canOrder(few), canOrder({ ...few, availableToOrder: 4 })]).toEqual([true, false]);
});
