import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import type { BranchOwned } from '@/apps/korvel/offline/store/branchOwned';

// Stand-in: what the rest of the app reads of these records so far. Their services add the rest.

export interface Employee extends BranchOwned {
  id: string;
  branchId: string;
  fullName: string;
  role: KorvelRole;
  position?: string;
  phone?: string;
  /** What the employee may do in the app, where they may use it at all. */
  appRoleEnabled?: boolean;
  appRole?: KorvelRole;
  status: 'active' | 'on_leave' | 'pending' | 'suspended' | 'inactive' | 'resigned' | 'terminated';
  email?: string;
  /** The employee's own sign-in. */
  userAccountId?: string;
  assignedBranchIds?: string[];
  /** False keeps them from logging in on a shared device. */
  deviceLoginEnabled?: boolean;
  /** Whether the quick PIN opens the till. */
  pinLoginEnabled?: boolean;
  localPin?: string;
  createdAt: string;
  updatedAt: string;
}

/** One employee's attendance on one date. */
export interface AttendanceRecord extends BranchOwned {
  id: string;
}

export interface HrRecord extends BranchOwned {
  id: string;
}
