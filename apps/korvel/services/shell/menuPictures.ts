import type { ImageRequireSource } from 'react-native';

/** The illustrations of pages. */
export const menuPictures = {
  accessories: require('@/assets/korvel/menu-icons-v2/accessories.png'),
  appointments: require('@/assets/korvel/menu-icons-v2/appointments.png'),
  attendance: require('@/assets/korvel/menu-icons-v2/attendance.png'),
  bills: require('@/assets/korvel/menu-icons-v2/bills.png'),
  cash: require('@/assets/korvel/menu-icons-v2/cash.png'),
  consumables: require('@/assets/korvel/menu-icons-v2/consumables.png'),
  credit: require('@/assets/korvel/menu-icons-v2/credit.png'),
  customer: require('@/assets/korvel/menu-icons-v2/customer.png'),
  expenses: require('@/assets/korvel/menu-icons-v2/expenses.png'),
  inventory: require('@/assets/korvel/menu-icons-v2/inventory.png'),
  learning_hub: require('@/assets/korvel/menu-icons-v2/learning_hub.png'),
  members: require('@/assets/korvel/menu-icons-v2/members.png'),
  orders: require('@/assets/korvel/menu-icons-v2/orders.png'),
  tables: require('@/assets/korvel/menu-icons-v2/orders_tables.png'),
  patients: require('@/assets/korvel/menu-icons-v2/patients.png'),
  payroll: require('@/assets/korvel/menu-icons-v2/payroll.png'),
  pos: require('@/assets/korvel/menu-icons-v2/pos.png'),
  preparation: require('@/assets/korvel/menu-icons-v2/preparation.png'),
  purchase_order: require('@/assets/korvel/menu-icons-v2/purchase_order.png'),
  reports: require('@/assets/korvel/menu-icons-v2/reports.png'),
  roles: require('@/assets/korvel/menu-icons-v2/roles.png'),
  services: require('@/assets/korvel/menu-icons-v2/services.png'),
  settings: require('@/assets/korvel/menu-icons-v2/settings.png'),
  timeline_audit: require('@/assets/korvel/menu-icons-v2/timeline_audit.png'),
  transactions: require('@/assets/korvel/menu-icons-v2/transactions.png'),
} as const satisfies Record<string, ImageRequireSource>;
export type MenuPicture = keyof typeof menuPictures;
