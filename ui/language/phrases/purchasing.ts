/** What a branch buys, and from whom. */
export const purchasingPhrases: Readonly<Record<string, string>> = {
  'Add Supplier': 'Magdagdag ng supplier',
  Deactivate: 'Itigil',
  'Enter the supplier details. Optional fields can be completed later.':
    'Ilagay ang detalye ng supplier. Puwedeng kulang muna.',
  'Enter the supplier name.': 'Ilagay ang pangalan ng supplier.',
  'No suppliers yet.': 'Wala pang supplier.',
  Orders: 'Mga order',
  'Search suppliers…': 'Maghanap ng supplier…',
  'Supplier name': 'Pangalan ng supplier',
  'Supplier not saved': 'Hindi na-save ang supplier',
  'Use + to add your first supplier.': 'Pindutin ang + para sa unang supplier.',
};
