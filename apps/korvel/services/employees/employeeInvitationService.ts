import type { KorvelRole } from '@/apps/korvel/offline/session/records';

/** An invitation to work in a branch with an account of one's own. */
export interface EmployeeInvitation {
  id: string;
  email: string;
  role: KorvelRole;
  status: string;
  businessId: string;
  branchId: string;
  createdAt: string;
}

// Stand-in: invitations are written, sent and followed here once employees have their own screens.
export const employeeInvitationService = {
  /** The branch's invitations, newest first. */
  async refreshStatuses(_businessId: string, _branchId: string): Promise<EmployeeInvitation[]> {
    return [];
  },
};
