import { insertValues, type TextValues } from '@/platform/values/filledText';
import { writtenOf } from './cardWords';

const say = (text: string, values: TextValues = {}) => insertValues(text, values);

test.each([
  ['membership', 0, { benefits: ['10% off'], validityMonths: 12 }, ['10% off'], []],
  ['points', 40, { expirationDays: 365 }, [], ['Points are good for 365 days.']],
  ['points', 40, {}, [], []],
  [
    'punch',
    9,
    {
      targetCount: 10,
      rewardLabel: 'Free wash',
      rewardMessage: 'Salamat!',
      validityMonths: 6,
      terms: 'Own car.\n\nNo Sundays.',
    },
    ['For a full card: Free wash'],
    ['The card is good for 6 months.', 'Own car.', 'No Sundays.'],
  ],
  ['punch', 10, { targetCount: 10, rewardMessage: 'Salamat!' }, ['Salamat!'], []],
] as const)(
  'customers read what the shop has written of a %s card with %i on it',
  (kind, collected, set, promises, terms) => {
    const configuration = { ...set, benefits: 'benefits' in set ? [...set.benefits] : undefined };
    expect(writtenOf({ kind, configuration }, collected, say)).toEqual({ promises, terms });
  },
);
