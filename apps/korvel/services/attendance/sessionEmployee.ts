import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';

/**
 * Makes an employee of somebody who is signed in and nowhere on file, an owner above all: their hours are
 * kept under their own id.
 */
export function sessionEmployee({
  userId,
  businessId,
  branchId,
  firstName,
  email,
  role,
}: KorvelSession): Employee {
  const fullName = firstName || email || 'Current User';
  const now = new Date().toISOString();
  return {
    id: userId,
    businessId,
    branchId,
    fullName,
    role,
    email,
    userAccountId: userId,
    status: 'active',
    createdAt: now,
    updatedAt: now,
  };
}
