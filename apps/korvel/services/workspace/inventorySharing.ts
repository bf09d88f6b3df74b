import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';

// Each branch sells its own stock. Those that share it see what the others have.

type Sharing = Pick<BusinessProfile, 'branchInventoryModes' | 'branchInventoryShares'>;
export type InventoryMode = 'independent' | 'shared';

export const inventoryModeOf = ({ branchInventoryModes }: Sharing, branchId: string): InventoryMode =>
  branchInventoryModes?.[branchId] ?? 'independent';

export const sharesOf = ({ branchInventoryShares }: Sharing, branchId: string): readonly string[] =>
  branchInventoryShares?.[branchId] ?? [];

/** A branch by itself again is in no other's list either. */
export function withInventoryMode(
  sharing: Sharing,
  branchId: string,
  mode: InventoryMode,
): Required<Sharing> {
  const { branchInventoryModes = {}, branchInventoryShares = {} } = sharing;
  const others = Object.entries(branchInventoryShares).map(([id, shared]) => [
    id,
    id === branchId ? [] : shared.filter((other) => other !== branchId),
  ]);
  return {
    branchInventoryModes: { ...branchInventoryModes, [branchId]: mode },
    branchInventoryShares: mode === 'shared' ? branchInventoryShares : Object.fromEntries(others),
  };
}

/** Two branches share with each other, or neither does. */
export function withShareChanged(sharing: Sharing, one: string, other: string): Required<Sharing> {
  const { branchInventoryModes = {}, branchInventoryShares = {} } = sharing;
  const isShared = sharesOf(sharing, one).includes(other);
  const changed = (id: string, with_: string) => [
    ...sharesOf(sharing, id).filter((known) => known !== with_),
    ...(isShared ? [] : [with_]),
  ];
  return {
    branchInventoryModes: isShared
      ? branchInventoryModes
      : { ...branchInventoryModes, [one]: 'shared', [other]: 'shared' },
    branchInventoryShares: {
      ...branchInventoryShares,
      [one]: changed(one, other),
      [other]: changed(other, one),
    },
  };
}
