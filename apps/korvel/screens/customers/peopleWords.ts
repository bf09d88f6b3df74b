import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

const SHOP = {
  subtitle: 'People who buy here',
  add: 'Add customer',
  create: 'New Customer',
  edit: 'Edit customer',
  save: 'Save customer',
  /** Some buy by the box, for a store of their own. */
  mayResell: true,
};

const guests = (subtitle: string, add: string): typeof SHOP => ({
  subtitle,
  add,
  create: add,
  edit: 'Edit',
  save: 'Save',
  mayResell: false,
});

const WORDS: Partial<Record<BusinessVerticalId, typeof SHOP>> = {
  clinic: guests('People who are treated here', 'Add patient'),
  fitness: guests('People who train here', 'Add member'),
  resto: guests('People who eat here', 'Add guest'),
  salon: guests('People who come back', 'Add client'),
};

/** Who is treated or trained here is no customer to those who work here. */
export const peopleWordsOf = (vertical: BusinessVerticalId): typeof SHOP => WORDS[vertical] ?? SHOP;
