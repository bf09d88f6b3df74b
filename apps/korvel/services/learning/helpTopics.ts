/*
 * Sorts the modules of learning into five groups of help topics, each with a label and a short
 * helper text in both languages. It is plain data that refers to modules by id and holds no
 * lessons itself.
 */
import { inBoth } from '@/platform/values/inBoth';
import type { HelpTopicGroup } from './tutorials';

/**
 * The ids must match those of the learn modules, as `moduleIds` are plain references. Each of the
 * fifteen stands in exactly one group; a new module needs a place here as well as in the list of
 * modules. “roles” and “access” are defined side by side, yet belong to different groups.
 */
export const HELP_TOPIC_GROUPS: readonly HelpTopicGroup[] = [
  {
    id: 'selling',
    label: inBoth('Sell', 'Magbenta'),
    helper: inBoth('The till, receipts and returns.', 'POS, resibo, at mga isinauli.'),
    moduleIds: ['pos', 'transactions', 'customers', 'online-store'],
  },
  {
    id: 'goods',
    label: inBoth('Goods', 'Paninda'),
    helper: inBoth('What you have, and what to buy.', 'Ano ang meron, ano ang bibilhin.'),
    moduleIds: ['products', 'inventory', 'purchase-orders'],
  },
  {
    id: 'money',
    label: inBoth('Money', 'Pera'),
    helper: inBoth('The cash drawer, sales and profit.', 'Kaha, benta, at kita.'),
    moduleIds: ['remittance', 'reports'],
  },
  {
    id: 'people',
    label: inBoth('Staff', 'Mga tauhan'),
    helper: inBoth('Hours, pay and who may do what.', 'Oras, sahod, at kung ano ang puwede.'),
    moduleIds: ['attendance', 'payroll', 'roles'],
  },
  {
    id: 'app',
    label: inBoth('The app', 'Ang app'),
    helper: inBoth('Reminders, settings, getting in.', 'Paalala, settings, at pag-log in.'),
    moduleIds: ['notifications', 'settings', 'access'],
  },
];
