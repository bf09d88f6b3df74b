import type { CartLine, SoldGoods, TechnicianAssignment } from '@/apps/korvel/offline/pos/types';

/** Adds a technician, or takes them off. The first who is chosen does the work; the others help. */
export function toggleTechnician(
  assigned: readonly TechnicianAssignment[],
  { id: employeeId, fullName: employeeName }: { id: string; fullName: string },
): TechnicianAssignment[] {
  const others = assigned.filter((each) => each.employeeId !== employeeId);
  if (others.length < assigned.length) return others;
  const role = assigned.length > 0 ? 'assistant' : 'main';
  return [...others, { employeeId, employeeName, role, splitMode: 'preset' }];
}

/** An amount of their own for this service; undefined: as the salon has set it up. */
export const withCommission = (
  assigned: readonly TechnicianAssignment[],
  employeeId: string,
  commissionAmount: number | undefined,
): TechnicianAssignment[] =>
  assigned.map((each) =>
    each.employeeId === employeeId
      ? { ...each, splitMode: commissionAmount === undefined ? 'preset' : 'custom', commissionAmount }
      : each,
  );

/** Who does a service that was just added: whoever did the one before, or the only one who is there. Else somebody has to say. */
export function likelyTechnicians(
  cart: readonly CartLine[],
  staff: ReadonlyArray<{ id: string; fullName: string }>,
): TechnicianAssignment[] | undefined {
  const before = cart.findLast(({ technicianAssignments }) => technicianAssignments?.length);
  const [only, ...others] = staff;
  if (!before) return only && others.length === 0 ? toggleTechnician([], only) : undefined;
  return before.technicianAssignments?.map(({ commissionAmount: _, ...one }) => ({
    ...one,
    splitMode: 'preset',
  }));
}

/** The first service that nobody is down for: its commission would be nobody's. */
export const serviceWithoutTechnician = <Line extends Pick<SoldGoods, 'itemKind' | 'technicianAssignments'>>(
  cart: readonly Line[],
): Line | undefined =>
  cart.find(
    ({ itemKind, technicianAssignments }) => itemKind === 'service' && !technicianAssignments?.length,
  );
