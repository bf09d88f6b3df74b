import { inBoth } from '@/platform/values/inBoth';
import type { HelpTopicGroup } from './tutorials';

export const HELP_TOPIC_GROUPS: readonly HelpTopicGroup[] = [
  {
    id: 'selling',
    label: inBoth('Sell', 'Magbenta'),
    helper: inBoth('The till, receipts and refunds.', 'Kaha, resibo, at refund.'),
    moduleIds: ['pos'],
  },
];
