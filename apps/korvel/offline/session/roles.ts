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

/** Held in one branch, worked in all of the business's. */
export const isBusinessWide = (role: string): boolean => BUSINESS_WIDE.includes(role);

/** What only an owner decides, they decide: no right stands for it that could be given to anybody else. */
export const ownsBusiness = (role: string | undefined): boolean => role === 'owner' || role === 'super_admin';

export function isKorvelRole(value: unknown): value is KorvelRole {
  return KORVEL_ROLES.some((role) => role === value);
}
