export const KORVEL_ROLES = [
  'owner',
  'owner_monitor',
  'branch_sales_manager',
  'cashier',
  'customer_service',
  'vertical_operator',
  'schedule_supervisor',
  'super_admin',
] as const;

export type KorvelRole = (typeof KORVEL_ROLES)[number];

const BUSINESS_WIDE: readonly string[] = ['owner', 'owner_monitor', 'super_admin'] satisfies KorvelRole[];

/** Whether whoever has the role in one branch works in all branches of the business. */
export const isBusinessWide = (role: string): boolean => BUSINESS_WIDE.includes(role);

/** Whether somebody decides what is left to the owner: no right stands for that, so nobody can be given it. */
export const ownsBusiness = (role: string | undefined): boolean => role === 'owner' || role === 'super_admin';

export function isKorvelRole(value: unknown): value is KorvelRole {
  return KORVEL_ROLES.some((role) => role === value);
}
