import type { CartLine, TransactionDraft } from '@/apps/korvel/offline/pos/records';
import { settledKeysAmong } from '@/apps/korvel/offline/sales/salesLedger';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { loadOrderSequence, nextPosOrderNumber, withMonth } from '@/apps/korvel/services/pos/posOrderNumbers';
import { keyValueStore } from '@/platform/storage/keyValueStore';

type HeldSales = readonly TransactionDraft[];
type Change = (sales: HeldSales) => HeldSales;

const tidyLine = (line: CartLine): CartLine =>
  line.catalogItemId ? line : { ...line, catalogItemId: line.productId };

/** As this version knows them: earlier ones had plainer numbers and lines. */
const tidySale = (sale: TransactionDraft): TransactionDraft => ({
  ...sale,
  items: sale.items.map(tidyLine),
  orderNumber: withMonth(sale.orderNumber ?? '', sale.createdAt),
});

/** The parked sales of this device, newest first, whatever the business. */
const stored = createJsonStore<HeldSales>({
  key: 'korvel.pos.heldSales.v2',
  defaults: () => [],
  normalize: (value) => (value as TransactionDraft[]).map(tidySale),
  // They don't say whose they are.
  withoutBranch: () => [],
});

/** Earlier versions kept the parked sales in here, with the cart. */
const RETIRED_KEYS = ['korvel.pos.localState', 'korvel.pos.activeState.v2'] as const;

async function takeOverRetired(): Promise<void> {
  const [old, cart] = await keyValueStore.multiGet(RETIRED_KEYS);
  if (!old?.[1] && !cart?.[1]) return;
  const kept: unknown = old?.[1] ? JSON.parse(old[1]) : null;
  const sales = (kept as { heldSales?: HeldSales } | null)?.heldSales ?? [];
  await stored.update((current) => (current.length > 0 ? current : sales.map(tidySale)));
  await keyValueStore.write({ remove: RETIRED_KEYS });
}

/** Each change writes the whole list: what was voided long ago would slow down every sale that is parked. */
const VOIDED_KEPT_MS = 90 * 24 * 60 * 60 * 1000;
const isLongVoided = ({ status, voidedAt }: TransactionDraft) =>
  status === 'voided' && Date.now() - Date.parse(voidedAt ?? '') > VOIDED_KEPT_MS;

const listeners = new Set<() => void>();
/** Changes that are shown and not stored yet, oldest first. One may be applied twice: it must not matter. */
let unstored: Change[] = [];
let shown: HeldSales = [];
let isPaused = false;

function show() {
  shown = unstored.reduce((sales, change) => change(sales), stored.peek() ?? []);
  for (const listener of [...listeners]) listener();
}
// Another tab of the browser may have parked or paid one.
stored.subscribe(show);

async function store(): Promise<void> {
  const changes = unstored;
  if (changes.length === 0) return;
  await stored.update((sales) => changes.reduce((result, change) => change(result), sales));
  unstored = unstored.filter((change) => !changes.includes(change));
  show();
}

/**
 * Shown at once and stored right behind. What the device refuses to store stays in memory, and is tried again with the
 * next change and when the app leaves the foreground.
 */
function change(next: Change): void {
  unstored = [...unstored, next];
  show();
  if (!isPaused) store().catch(() => undefined);
}

export const heldSales = {
  current: (): HeldSales => shown,

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  /** Rejects when the device cannot read them: nothing is written over them then. */
  async load(): Promise<void> {
    await takeOverRetired().catch(() => undefined);
    const sales = await stored.load();
    show();
    await loadOrderSequence(sales.map(({ orderNumber }) => orderNumber));
    for (const { id, orderNumber } of sales) {
      if (!orderNumber) heldSales.patch([id], { orderNumber: nextPosOrderNumber() });
    }
    // Paid for, and the app ended before they could be taken off the list.
    const settled = await settledKeysAmong(sales.map((sale) => sale.settlementIdempotencyKey));
    const gone = sales.filter((sale) => settled.has(sale.settlementIdempotencyKey) || isLongVoided(sale));
    if (gone.length > 0) heldSales.remove(...gone.map(({ id }) => id));
  },

  park: (draft: TransactionDraft) => change((sales) => [draft, ...sales.filter(({ id }) => id !== draft.id)]),

  remove: (...ids: string[]) => change((sales) => sales.filter(({ id }) => !ids.includes(id))),

  /** Voided ones stay as they are. */
  patch: (ids: readonly string[], fields: Partial<TransactionDraft>) =>
    change((sales) =>
      sales.map((sale) =>
        ids.includes(sale.id) && sale.status !== 'voided' ? { ...sale, ...fields } : sale,
      ),
    ),

  /** While a sale is being settled the device has better things to do. */
  pause() {
    isPaused = true;
  },
  resume() {
    isPaused = false;
    store().catch(() => undefined);
  },
  store,
};
