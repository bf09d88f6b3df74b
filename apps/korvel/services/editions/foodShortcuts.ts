import type { EditionShortcuts, Shortcut } from './edition';

const batch: Shortcut = {
  label: 'Start / Close Batch',
  hint: 'Prepared servings',
  route: '/korvel/food-production',
};

const tables: Shortcut = {
  label: 'Tables / Open Bills',
  hint: 'Active dining orders',
  route: '/korvel/pos?workspace=tables&parkedTab=unbilled',
};

/** The daily tasks of whoever cooks. */
export const foodShortcuts = (own: 'batches' | 'tables'): EditionShortcuts => ({
  title: 'Run today without digging through menus',
  first: [
    {
      label: 'Quick Supply Trail Report',
      hint: 'Sales and daily stock movement charts',
      route: '/korvel/supply-trail?tab=report',
    },
    { label: 'Supply Trail', hint: 'Opening to variance', route: '/korvel/supply-trail' },
    {
      label: 'Add Replenishment',
      hint: 'Morning or afternoon market',
      route: '/korvel/supply-trail?action=replenish',
    },
    own === 'batches' ? batch : tables,
    { label: 'Kitchen Queue', hint: 'Live waiting slips', route: '/korvel/preparation' },
  ],
  more: [
    {
      label: 'Start / close batch',
      hint: 'Prepared servings and actual yield',
      route: '/korvel/food-production',
    },
    // A kitchen that cooks nothing ahead has no batch to take waste from.
    own === 'batches'
      ? {
          label: 'Record waste or staff meal',
          hint: 'Spoilage, complimentary and staff servings',
          route: '/korvel/food-production',
        }
      : { label: 'Record staff meal', hint: 'Free, or deducted from pay', route: '/korvel/staff-meals' },
    {
      label: 'Perform stock count',
      hint: 'Compare physical and expected stock',
      route: '/korvel/supply-trail?action=count',
    },
    {
      label: 'Review online orders',
      hint: 'Pickup, delivery and payment review',
      route: '/korvel/online-store',
    },
    {
      label: 'Rider dispatch',
      hint: 'Availability, assignment and tracking',
      route: '/korvel/rider-dispatch',
    },
    {
      label: 'Review exceptions',
      hint: 'Low stock, recipes and unexplained variance',
      route: '/korvel/supply-trail?status=exception',
    },
    {
      label: 'Close day / exports',
      hint: 'Supply, kitchen and financial reports',
      route: '/korvel/supply-trail?action=close',
    },
  ],
});
