export interface SupportTopic {
  id: string;
  label: string;
  /** Steps that often help, before somebody waits for an answer. */
  steps: readonly string[];
}

export const SUPPORT_TOPICS: readonly SupportTopic[] = [
  {
    id: 'printer',
    label: 'The printer does not print',
    steps: ['Check that it is on and has paper.', 'Turn it off and on again, then print a test in Settings.'],
  },
  {
    id: 'sale',
    label: 'A sale or payment is wrong',
    steps: ['Open the receipt under {sales}: it can be voided or paid back there.'],
  },
  {
    id: 'stock',
    label: 'The stock is wrong',
    steps: ['Count the item in Stock Count: the count sets it right.'],
  },
  {
    id: 'login',
    label: 'Somebody cannot log in',
    steps: ['The owner can give them a new PIN in Employees.'],
  },
  {
    id: 'sync',
    label: 'My devices show different things',
    steps: ['Connect both to the internet and press the sync sign at the top.'],
  },
  { id: 'other', label: 'Other concern', steps: [] },
];
