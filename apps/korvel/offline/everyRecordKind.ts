// Whoever syncs, backs up or resets the business's records loads their declarations first: one that is not loaded
// would be forgotten. They are small, and load nothing else.
import './attendance/attendanceEntries';
import './audit/auditEvents';
import './cash/drawerCash';
import './catalog/catalogItems';
import './customers/creditLedger';
import './customers/loyaltyLedger';
import './editions/editionRecords';
import './employees/hrRecords';
// What waits there goes up after a restart too.
import './employees/quickPins';
import './employees/staffRecords';
import './pos/memberDiscounts';
import './pos/paymentSettings';
import './kitchen/kitchenRecords';
import './orders/advanceOrders';
import './sales/receiptNumbers';
import './sales/saleEntries';
import './sales/salesLedger';
import './settings/voidAudit';
import './inventory/csvImports';
import './inventory/morningStock';
import './inventory/stockAlerts';
import './inventory/stockCosts';
import './inventory/stockCountRecords';
import './inventory/stockLedger';
import './inventory/stockStates';
import './inventory/transfers/transferRecords';
import './printing/fileRecords';
import './printing/receiptRecords';
