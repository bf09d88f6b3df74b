export interface Membership {
  id: string;
  customerId: string;
  tier?: string;
  status: 'active' | 'expiring_soon' | 'expired' | 'cancelled';
}

// Stand-in: there are no members before the memberships are here.
export const membershipService = {
  listMemberships: async (_businessId: string, _branchId: string): Promise<Membership[]> => [],
};
