/** Orders at the till: what guests choose, open bills, the kitchen, orders for another day. */
export const orderPhrases: Readonly<Record<string, string>> = {
  Options: 'Mga pagpipilian',
  'Choose size add-ons or ingredient-changing options.': 'Pumili ng laki, dagdag, o pagbabago.',
  'Add configured item · {amount}': 'Idagdag · {amount}',
  required: 'kailangan',
  optional: 'opsyonal',
};
