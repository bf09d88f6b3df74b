/** The counter: the cart's surroundings, payments, the finished sale, and the PINs that it asks for. */
export const posPhrases: Readonly<Record<string, string>> = {
  // PINs
  'Owner Authorization': 'Pahintulot ng may-ari',
  'Enter the Owner PIN to authorize: {action}.': 'Ilagay ang Owner PIN para payagan: {action}.',
  'Incorrect PIN. Try again.': 'Mali ang PIN. Subukan ulit.',
  'Verifying…': 'Chine-check…',
  Refunds: 'Mga refund',
  Voids: 'Pag-void',
  Discounts: 'Mga discount',
  'Cash adjustments': 'Pagbabago sa cash',
  'Shift transfers': 'Paglipat ng shift',
  'POS transfer': 'Paglipat ng POS',
  'Forced takeover': 'Sapilitang pag-take over',
  'Device removal': 'Pagtanggal ng device',
};
