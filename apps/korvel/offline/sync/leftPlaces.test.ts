import { leftPlaceOf, notePlaces } from './leftPlaces';

test('staff have left the branch where they work no more; an owner, who once opened an invitation to it, has not', () => {
  const place = (branch_id: string, role_id: string, status: string) => ({
    business_id: 'shop',
    branch_id,
    role_id,
    status,
  });
  const leftOf = (...own: ReturnType<typeof place>[]) => {
    notePlaces('ana', own);
    return [{ branchId: 'market' }, { branchId: 'main' }, {}].map((of) =>
      leftPlaceOf('ana', { businessId: 'shop', ...of }),
    );
  };
  const former = place('market', 'cashier', 'inactive');
  expect(leftOf(former)).toEqual(['market', undefined, 'market']);
  expect(leftOf(former, place('main', 'cashier', 'active'))).toEqual(['market', undefined, undefined]);
  expect(leftOf(former, place('main', 'owner', 'active'))).toEqual([undefined, undefined, undefined]);
});
