import type { Customer } from '@/apps/korvel/offline/customers/records';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export interface CustomerQuery {
  businessId: string;
  branchId: string;
  query?: string;
  /** Also asks the cloud for newer ones. */
  refreshRemote?: boolean;
}

export interface CustomerInput {
  businessId: string;
  branchId: string;
  customerName: string;
  email?: string;
  phone?: string;
}

// Stand-in: nobody is on file, and nobody can be, before the customers are here.
export const customerService = {
  getCustomer: async (_id: string): Promise<Customer | null> => null,

  /** Those who match, by name. */
  listCustomers: async (_query: CustomerQuery): Promise<Customer[]> => [],

  /** The one on file who matches by phone, email or name, else a new one. */
  findOrCreateCustomer: async ({ customerName }: CustomerInput): Promise<Customer> => {
    if (!customerName.trim()) throw new UserActionError('Customer name is required.');
    throw new UserActionError('Customers are not available yet.');
  },
};
