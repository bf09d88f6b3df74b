import { withInventoryMode, withShareChanged } from './inventorySharing';

test('branches share with each other, and one that keeps to itself is in no list', () => {
  const two = withShareChanged({}, 'a', 'b');
  const three = withShareChanged(two, 'c', 'b');
  expect(three).toEqual({
    branchInventoryModes: { a: 'shared', b: 'shared', c: 'shared' },
    branchInventoryShares: { a: ['b'], b: ['a', 'c'], c: ['b'] },
  });
  expect(withShareChanged(three, 'b', 'a').branchInventoryShares).toEqual({ a: [], b: ['c'], c: ['b'] });
  expect(withInventoryMode(three, 'b', 'independent')).toEqual({
    branchInventoryModes: { a: 'shared', b: 'independent', c: 'shared' },
    branchInventoryShares: { a: [], b: [], c: [] },
  });
});
