// A setting that no loaded store declares is in no backup, and no backup may bring it back: whoever copies or restores loads
// them all first. `everyValue.test.ts` says which is missing.
import '@/apps/korvel/offline/devices/posUnit';
import '@/apps/korvel/services/attendance/attendancePolicyService';
import '@/apps/korvel/services/audit/loginActivityService';
import '@/apps/korvel/services/audit/securityAuditService';
import '@/apps/korvel/services/audit/settingsAuditService';
import '@/apps/korvel/services/cloud/syncModules';
import '@/apps/korvel/services/devices/cashierSeatService';
import '@/apps/korvel/services/devices/posUnitService';
import '@/apps/korvel/services/employees/invitations/invitations';
import '@/apps/korvel/services/inventory/transfers/transferSlip';
import '@/apps/korvel/services/pos/assignedPosCashier';
import '@/apps/korvel/services/pos/cart/keptCart';
import '@/apps/korvel/services/pos/discounts/largeDiscountPolicy';
import '@/apps/korvel/services/pos/discounts/posDiscountConfigurations';
import '@/apps/korvel/services/pos/payments/paymentSettingsService';
import '@/apps/korvel/services/printing/documents/documentEdits';
import '@/apps/korvel/services/printing/printerSettings';
import '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import '@/apps/korvel/services/reports/weeklyReportEmailService';
import '@/apps/korvel/services/session/rights/roleManagementService';
import '@/apps/korvel/services/settings/displayPreferenceService';
import '@/apps/korvel/services/settings/ownerPinPolicy';
import '@/apps/korvel/services/sync/featureMonitoringSnapshotService';
import '@/apps/korvel/services/workspace/branchService';
import '@/apps/korvel/services/workspace/businessProfile';
import '@/apps/korvel/services/workspace/profileStore';
