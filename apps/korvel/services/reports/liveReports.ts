import { type Period, sumsOf } from '@/apps/korvel/offline/figures/figures';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type ExpenseSummary, expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { type Figures, figuresOf } from './figuresOf';
import {
  type CustomerFigures,
  customerFigures,
  type LoyaltyFigures,
  loyaltyFigures,
  type MembershipFigures,
  membershipFigures,
  type RemittanceFigures,
  remittanceFigures,
  type StaffFigures,
  staffFigures,
} from './peopleFigures';
import { type SalesReport, salesReportOf } from './salesReport';
import { nameProducts, type TopProductEntry } from './soldProducts';

export interface StockFigures {
  totalProducts: number;
  lowStockCount: number;
  outOfStockCount: number;
  notCountedCount: number;
  expiringCount: number;
  /** Deliveries, corrections, losses that were entered here: those of other devices stay in the cloud until somebody looks. */
  movementCount: number;
}

/** A branch in some days. A part that could not be read is missing: it is no zero. */
export interface LiveReports extends Pick<Figures, 'asOf' | 'source' | 'isPartial'> {
  sales: SalesReport;
  /** The ten that brought most, and the ten of which most was sold. */
  topBySales: TopProductEntry[];
  topByQuantity: TopProductEntry[];
  /** The same for as many days, right before these. */
  before: Pick<SalesReport, 'netSales' | 'profit'>;
  spent?: ExpenseSummary;
  inventory?: StockFigures;
  customers?: CustomerFigures;
  loyalty?: LoyaltyFigures;
  membership?: MembershipFigures;
  remittance?: RemittanceFigures;
  employees?: StaffFigures;
}

const DAY_MS = 24 * 60 * 60 * 1000;
const TOP = 10;

/** The same number of days, up to the day before. */
export function periodBefore({ from, until }: Period): Period {
  const dateOf = (time: number) => new Date(time).toISOString().slice(0, 10);
  const length = Date.parse(until) - Date.parse(from);
  const last = Date.parse(from) - DAY_MS;
  return { from: dateOf(last - length), until: dateOf(last) };
}

async function stockFigures(branch: BranchScope, period: Period): Promise<StockFigures> {
  const [stock, moved] = await Promise.all([
    inventoryRepository.summary(branch),
    sumsOf(branch, period, ['moved:']),
  ]);
  const { total: totalProducts, lowStockCount, outOfStockCount, notCountedCount, expiringCount } = stock;
  const movementCount = [...moved.values()].reduce((sum, { count }) => sum + count, 0);
  return { totalProducts, lowStockCount, outOfStockCount, notCountedCount, expiringCount, movementCount };
}

const unlessItFails = <T>(work: Promise<T>): Promise<T | undefined> => work.catch(() => undefined);

/** Everything that the reports and the weekly e-mail say, from sums that are kept: no sale is read for it. */
export async function computeLiveReports(branch: BranchScope, period: Period): Promise<LiveReports> {
  const [figures, earlier, spent, inventory, customers, loyalty, membership, remittance, employees] =
    await Promise.all([
      figuresOf(branch, period),
      figuresOf(branch, periodBefore(period)),
      unlessItFails(expenseService.getSummary(branch, period.from, period.until)),
      unlessItFails(stockFigures(branch, period)),
      unlessItFails(customerFigures(branch, period)),
      unlessItFails(loyaltyFigures(branch, period)),
      unlessItFails(membershipFigures(branch, period)),
      unlessItFails(remittanceFigures(branch, period)),
      unlessItFails(staffFigures(branch)),
    ]);
  const sales = salesReportOf(figures, period);
  const { netSales, profit } = salesReportOf(earlier, periodBefore(period));
  const byQuantity = [...sales.products].sort((a, b) => b.qtySold - a.qtySold).slice(0, TOP);
  const bySales = sales.products.slice(0, TOP);
  const top = [...new Set([...bySales, ...byQuantity])];
  const named = new Map((await nameProducts(branch, period, top)).map((entry) => [entry.productId, entry]));
  const entriesOf = (products: typeof top) => products.flatMap(({ productId }) => named.get(productId) ?? []);
  const { asOf, source, isPartial } = figures;
  return {
    asOf,
    source,
    isPartial,
    sales,
    before: { netSales, profit },
    topBySales: entriesOf(bySales),
    topByQuantity: entriesOf(byQuantity),
    spent,
    inventory,
    customers,
    loyalty,
    membership,
    remittance,
    employees,
  };
}
