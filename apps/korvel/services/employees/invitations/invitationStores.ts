import type { EmploymentType } from '@/apps/korvel/offline/employees/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

/** An invitation to work in a branch, with an account of one's own or on the business's devices alone. */
export interface EmployeeInvitation {
  id: string;
  businessId: string;
  branchId: string;
  /** Absent for a member of a law firm, who is invited by their address alone. */
  employeeId?: string;
  /** Empty: the employee works on the business's own devices. */
  email: string;
  fullName?: string;
  phone?: string;
  role: KorvelRole;
  assignedBranchIds: string[];
  employmentType?: EmploymentType;
  /** "inactive": they had access, and it was taken. */
  status: 'pending' | 'accepted' | 'cancelled' | 'inactive';
  workspaceApp?: 'tovani';
  authInvitationId?: string;
  emailDeliveryStatus: string;
  emailDeliveryError?: string;
  emailLastAttemptedAt?: string;
  resendAlreadyQueued?: boolean;
  resendAvailableAt?: string;
  invitedBy?: string;
  /** "pending": the cloud has yet to hear of it, a cancellation too. */
  syncStatus: 'pending' | 'synced';
  createdAt: string;
  updatedAt: string;
}

export const invitationStore = createJsonStore<readonly EmployeeInvitation[]>({
  key: 'korvel.employeeInvitations.cache.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});
