import { accessLessons, roleLessons } from './lessons/access';
import { attendanceLessons } from './lessons/attendance';
import { customerLessons } from './lessons/customers';
import { inventoryLessons } from './lessons/inventory';
import { notificationLessons } from './lessons/notifications';
import { onlineStoreLessons } from './lessons/onlineStore';
import { payrollLessons } from './lessons/payroll';
import { posLessons } from './lessons/pos';
import { productLessons } from './lessons/products';
import { purchaseOrderLessons } from './lessons/purchaseOrders';
import { remittanceLessons } from './lessons/remittance';
import { reportLessons } from './lessons/reports';
import { settingsLessons } from './lessons/settings';
import { transactionLessons } from './lessons/transactions';
import type { LearnModule } from './tutorials';

/** Only pages of learning import this: with all its texts it is too much for any other. */
export const learnModules: readonly LearnModule[] = [
  posLessons,
  transactionLessons,
  productLessons,
  inventoryLessons,
  purchaseOrderLessons,
  customerLessons,
  onlineStoreLessons,
  remittanceLessons,
  reportLessons,
  payrollLessons,
  attendanceLessons,
  notificationLessons,
  settingsLessons,
  roleLessons,
  accessLessons,
];
