import type { KorvelRole } from '@/apps/korvel/offline/session/roles';

export const ROLE_LABELS: Readonly<Record<KorvelRole, string>> = {
  owner: 'Owner',
  owner_monitor: 'Owner Monitor',
  branch_sales_manager: 'Branch Manager',
  cashier: 'Cashier',
  customer_service: 'Customer Service',
  vertical_operator: 'Service Provider',
  schedule_supervisor: 'Schedule Supervisor',
  super_admin: 'Super Admin',
};
