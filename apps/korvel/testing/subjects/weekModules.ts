import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { bookModules } from './weekBooks';

export const modules = () => ({
  ...bookModules(),
  ...(require('@/apps/korvel/offline/cash/cashLedger') as typeof import('@/apps/korvel/offline/cash/cashLedger')),
  ...(require('@/apps/korvel/offline/catalog/catalogKinds') as typeof import('@/apps/korvel/offline/catalog/catalogKinds')),
  ...(require('@/apps/korvel/offline/customers/customerBook') as typeof import('@/apps/korvel/offline/customers/customerBook')),
  ...(require('@/apps/korvel/offline/customers/loyaltyLedger') as typeof import('@/apps/korvel/offline/customers/loyaltyLedger')),
  ...(require('@/apps/korvel/offline/devices/deviceId') as typeof import('@/apps/korvel/offline/devices/deviceId')),
  ...(require('@/apps/korvel/offline/figures/figures') as typeof import('@/apps/korvel/offline/figures/figures')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/sales/saleFigures') as typeof import('@/apps/korvel/offline/sales/saleFigures')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('@/apps/korvel/services/cash/cashDrawerService') as typeof import('@/apps/korvel/services/cash/cashDrawerService')),
  ...(require('@/apps/korvel/services/cash/cashMovements') as typeof import('@/apps/korvel/services/cash/cashMovements')),
  ...(require('@/apps/korvel/services/remittance/reviewRemittance') as typeof import('@/apps/korvel/services/remittance/reviewRemittance')),
  ...(require('@/apps/korvel/services/remittance/submitRemittance') as typeof import('@/apps/korvel/services/remittance/submitRemittance')),
  ...(require('@/apps/korvel/services/cash/tillOfDevice') as typeof import('@/apps/korvel/services/cash/tillOfDevice')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
  ...(require('@/apps/korvel/services/customers/creditService') as typeof import('@/apps/korvel/services/customers/creditService')),
  ...(require('@/apps/korvel/services/customers/loyaltyService') as typeof import('@/apps/korvel/services/customers/loyaltyService')),
  ...(require('@/apps/korvel/services/inventory/stockCommands') as typeof import('@/apps/korvel/services/inventory/stockCommands')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/orders/bills/openBills') as typeof import('@/apps/korvel/services/orders/bills/openBills')),
  ...(require('@/apps/korvel/services/pos/payments/paymentEntry') as typeof import('@/apps/korvel/services/pos/payments/paymentEntry')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('@/apps/korvel/services/pos/posCatalog') as typeof import('@/apps/korvel/services/pos/posCatalog')),
  ...(require('@/apps/korvel/services/orders/bills/settleCart') as typeof import('@/apps/korvel/services/orders/bills/settleCart')),
  ...(require('@/apps/korvel/services/reports/liveReports') as typeof import('@/apps/korvel/services/reports/liveReports')),
  ...(require('@/apps/korvel/services/sales/salesHistory') as typeof import('@/apps/korvel/services/sales/salesHistory')),
  ...(require('@/apps/korvel/services/sales/rules/refunds') as typeof import('@/apps/korvel/services/sales/rules/refunds')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/platform/values/businessDate') as typeof import('@/platform/values/businessDate')),
});

export type Till = ReturnType<typeof modules> & { cart: PosCart };
