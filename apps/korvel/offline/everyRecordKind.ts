// Whoever syncs, backs up or resets the business's records loads their declarations first: one that is not loaded
// would be forgotten. They are small, and load nothing else. A file named `…Records.ts` is found by itself.
import './attendance/attendanceEntries';
import './audit/auditEvents';
import './cash/drawerCash';
import './catalog/catalogItems';
import './customers/creditLedger';
import './customers/loyaltyLedger';
import './pos/memberDiscounts';
import './pos/paymentSettings';
import './sales/receiptNumbers';
import './sales/saleEntries';
import './sales/salesLedger';
import './settings/sharedPins';
import './settings/voidAudit';
import './hardware/projects';
import './inventory/csvImports';
import './inventory/morningStock';
import './inventory/stockAlerts';
import './inventory/stockLedger';
import './inventory/stockStates';

const found = require.context('.', true, /\/.+\/\w+Records\.ts$/);
for (const file of found.keys()) found(file);
