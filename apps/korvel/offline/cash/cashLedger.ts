import '@/apps/korvel/offline/sales/salesLedger';
import { declareTable, readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { type CloudRow, declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { deductionAffectsCashDrawer, isEffectiveRemittanceRecord } from './cashRules';
import type { CashShift, DrawerCollection, DrawerDeduction, Remittance } from './records';

const domains = ['cashbox', 'reports'];

export const cashShifts = declareRecords<CashShift>({
  name: 'cash_shifts',
  columns: {
    unit: ({ posUnitId }) => posUnitId,
    date: ({ date }) => date,
    status: ({ status }) => status,
    opened_at: ({ openedAt }) => openedAt,
  },
  indexes: ['branch_id, unit, opened_at', 'branch_id, date'],
  domains: ['cashbox', 'sales_summary'],
  cloud: {
    table: 'korvel_cash_shifts',
    dataset: 'cash',
    order: 28,
    ...sameFields<CashShift>([
      'pos_unit_id',
      'date',
      'opening_balance',
      'opened_at',
      'cashier_name',
      'user_id',
      'device_id',
      'status',
      'remittance_id',
      'remitted_at',
    ]),
  },
});

const movementColumns = [
  'pos_unit_id',
  'shift_id',
  'source_type',
  'source_id',
  'label',
  'payment_method',
  'amount',
  'notes',
  'created_by',
  'created_at',
];

const sourceOf = ({ sourceType, sourceId }: { sourceType: string; sourceId?: string }) =>
  sourceId ? `${sourceType}:${sourceId}` : undefined;

/** Money that was paid out. Each is counted by one hand-over, or still has to be. */
export const drawerDeductions = declareRecords<DrawerDeduction>({
  name: 'drawer_deductions',
  columns: {
    created_at: ({ createdAt }) => createdAt,
    source: sourceOf,
    unit: ({ posUnitId }) => posUnitId,
    cash: (deduction) => (deductionAffectsCashDrawer(deduction) ? deduction.amount : 0),
  },
  indexes: ['branch_id, created_at', 'source'],
  domains,
  cloud: {
    table: 'korvel_drawer_deductions',
    dataset: 'cash',
    order: 29,
    ...sameFields<DrawerDeduction>([...movementColumns, 'affects_cash_drawer']),
  },
});

/** Money that came in without a sale. */
export const drawerCollections = declareRecords<DrawerCollection>({
  name: 'drawer_collections',
  columns: {
    created_at: ({ createdAt }) => createdAt,
    source: sourceOf,
    unit: ({ posUnitId }) => posUnitId,
    cash: ({ paymentMethod, amount }) => (paymentMethod === 'cash' ? amount : 0),
  },
  indexes: ['branch_id, created_at', 'source'],
  domains,
  cloud: {
    table: 'korvel_drawer_collections',
    dataset: 'cash',
    order: 29,
    ...sameFields<DrawerCollection>(movementColumns),
  },
});

/** From the hand-over itself: an expense between it and the submission belongs to the next one. */
const cutoffOf = ({ remittedAt, submittedAt, createdAt }: Remittance) =>
  remittedAt ?? submittedAt ?? createdAt;

export const remittances = declareRecords<Remittance>({
  name: 'remittances',
  columns: {
    created_at: ({ createdAt }) => createdAt,
    business_date: ({ businessDate }) => businessDate,
    status: ({ status }) => status,
    shift: ({ shift }) => shift.shiftId,
    unit: ({ shift }) => shift.posUnitId,
    submission: ({ idempotencyKey }) => idempotencyKey,
    is_effective: isEffectiveRemittanceRecord,
    cutoff: cutoffOf,
  },
  indexes: ['branch_id, created_at', 'branch_id, is_effective, cutoff', 'branch_id, shift', 'submission'],
  domains: ['cashbox', 'reports', 'transactions'],
  cloud: {
    table: 'korvel_remittances',
    dataset: 'cash',
    order: 31,
    toRow: ({ id, businessId, branchId, businessDate, status, updatedAt, ...record }) => ({
      branch_id: branchId,
      business_date: businessDate,
      status,
      record,
      updated_at: updatedAt,
    }),
    fromRow: (row: CloudRow) =>
      ({
        ...(row.record as object),
        id: row.id,
        businessId: row.business_id,
        branchId: row.branch_id,
        businessDate: row.business_date,
        status: row.status,
        updatedAt: row.updated_at,
      }) as Remittance,
  },
});

// Which receipts were handed over, and which cash was not. The file itself keeps both in step with the sales and the
// hand-overs, whoever writes those, so that a drawer is counted without a look at all that was ever sold.

const listSale = (business: string, sale: string) => `
  DELETE FROM unremitted_sales WHERE business_id = ${business} AND sale = ${sale};
  INSERT INTO unremitted_sales SELECT business_id, branch_id, id, unit, cash, created_at FROM sales s
    WHERE business_id = ${business} AND id = ${sale} AND cash > 0 AND NOT EXISTS (
      SELECT 1 FROM remitted_receipts r WHERE r.business_id = s.business_id AND r.sale = s.id);`;

const listReceipts = (row: string) => `
  DELETE FROM remitted_receipts WHERE business_id = ${row}.business_id AND remittance = ${row}.id;
  INSERT INTO remitted_receipts SELECT ${row}.business_id, json_extract(entry.value, '$.transactionId'), ${row}.id
    FROM json_each(${row}.value, '$.coveredTransactions') entry WHERE ${row}.is_effective = 1;`;

const TRIGGERS = {
  'AFTER INSERT ON sales': listSale('NEW.business_id', 'NEW.id'),
  'AFTER UPDATE OF value ON sales': listSale('NEW.business_id', 'NEW.id'),
  'AFTER DELETE ON sales':
    'DELETE FROM unremitted_sales WHERE business_id = OLD.business_id AND sale = OLD.id;',
  'AFTER INSERT ON remitted_receipts': listSale('NEW.business_id', 'NEW.sale'),
  'AFTER DELETE ON remitted_receipts': listSale('OLD.business_id', 'OLD.sale'),
  'AFTER INSERT ON remittances': listReceipts('NEW'),
  'AFTER UPDATE OF value ON remittances': listReceipts('NEW'),
  'AFTER DELETE ON remittances':
    'DELETE FROM remitted_receipts WHERE business_id = OLD.business_id AND remittance = OLD.id;',
};

declareTable({
  name: 'unremitted_sales',
  async prepare(sql) {
    if (await sql.first("SELECT 1 FROM sqlite_schema WHERE name = 'unremitted_sales'")) return;
    await sql.run(`CREATE TABLE remitted_receipts (business_id TEXT NOT NULL, sale TEXT NOT NULL,
      remittance TEXT NOT NULL, PRIMARY KEY (business_id, sale, remittance)) WITHOUT ROWID`);
    await sql.run('CREATE INDEX remitted_receipts_of ON remitted_receipts (business_id, remittance)');
    await sql.run(`CREATE TABLE unremitted_sales (business_id TEXT NOT NULL, branch_id TEXT NOT NULL,
      sale TEXT NOT NULL, unit TEXT, cash REAL NOT NULL, created_at TEXT NOT NULL,
      PRIMARY KEY (business_id, sale)) WITHOUT ROWID`);
    await sql.run(
      'CREATE INDEX unremitted_sales_by_time ON unremitted_sales (business_id, branch_id, created_at)',
    );
    for (const [index, [event, work]] of Object.entries(TRIGGERS).entries()) {
      await sql.run(`CREATE TRIGGER cash_step_${index} ${event} BEGIN ${work} END`);
    }
    await sql.run(`INSERT INTO unremitted_sales
      SELECT business_id, branch_id, id, unit, cash, created_at FROM sales WHERE cash > 0`);
  },
});

export interface Drawer {
  businessId: string;
  branchId: string;
  /** Absent: every till of the branch. */
  posUnitId?: string;
}

export interface UnremittedSale {
  sale: string;
  cash: number;
  created_at: string;
}

/** Sales whose cash has not been handed over, whenever they were made, oldest first. */
export const unremittedSales = (
  { businessId, branchId, posUnitId }: Drawer,
  until = '9999',
  together?: Together,
): Promise<UnremittedSale[]> =>
  readRows(
    `SELECT sale, cash, created_at FROM unremitted_sales
     WHERE business_id = ? AND branch_id = ? AND created_at <= ? AND (? IS NULL OR unit IS NULL OR unit = ?)
     ORDER BY created_at, sale`,
    [businessId, branchId, until, posUnitId ?? null, posUnitId ?? null],
    together,
  );
