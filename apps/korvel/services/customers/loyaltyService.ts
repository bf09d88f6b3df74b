export interface LoyaltyBalance {
  customerId: string;
  balance: number;
}

// Stand-in: nobody has earned points before the loyalty programs are here.
export const loyaltyService = {
  getBalance: async (
    _businessId: string,
    customerId: string,
    _branchId: string,
  ): Promise<LoyaltyBalance> => ({
    customerId,
    balance: 0,
  }),
};
