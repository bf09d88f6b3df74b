const line = (id: string, quantity = 1, more: object = {}) => ({ id, quantity, ...more });

/**
 * A null base means that no shared earlier state is known; the fields of both sides are then kept.
 */
type MergeCase = readonly [what: string, base: object | null, mine: object, theirs: object, merged: object];

/** The devices and the cloud merge by the same rule. */
export const MERGE_CASES: readonly MergeCase[] = [
  [
    'fields that only one side changed',
    { status: 'open', paid: 0, table: 5, note: 'no ice' },
    { status: 'sent', paid: 0, table: 5 },
    { status: 'open', paid: 500, table: 5, note: 'no ice' },
    { status: 'sent', paid: 500, table: 5 },
  ],
  ['a field that both changed', { table: 1 }, { table: 2 }, { table: 3 }, { table: 2 }],
  [
    'a record that I made without knowing theirs',
    null,
    { id: 'a', name: 'x' },
    { id: 'a', price: 2 },
    { id: 'a', name: 'x', price: 2 },
  ],
  [
    'lines that each side added, changed and removed',
    { lines: [line('tea'), line('rice'), line('soup'), line('fish')] },
    { lines: [line('tea', 2), line('rice'), line('fish', 3), line('cake')] },
    { lines: [line('tea', 1, { status: 'ready' }), line('soup', 4), line('fish'), line('milk')] },
    { lines: [line('tea', 2, { status: 'ready' }), line('fish', 3), line('milk'), line('cake')] },
  ],
  [
    'an order of lines that I changed',
    { lines: [line('a'), line('b')] },
    { lines: [line('b'), line('a')] },
    { lines: [line('a'), line('b', 2)] },
    { lines: [line('b', 2), line('a')] },
  ],
  [
    'payments that both sides took first',
    {},
    { payments: [{ id: 1, amount: 300 }] },
    { payments: [{ id: 2, amount: 500 }] },
    {
      payments: [
        { id: 2, amount: 500 },
        { id: 1, amount: 300 },
      ],
    },
  ],
  [
    'a record inside of the record',
    { guest: { name: 'Nena' } },
    { guest: { name: 'Nena', phone: '0917' } },
    { guest: { name: 'Aling Nena' } },
    { guest: { name: 'Aling Nena', phone: '0917' } },
  ],
  ['lists of plain values', { tags: ['a'] }, { tags: ['a', 'b'] }, { tags: ['c'] }, { tags: ['a', 'b'] }],
];
