/** The till itself: shelf, cart and payment. */
export const saleScreenPhrases: Readonly<Record<string, string>> = {
  Cart: 'Cart',
  'Cart ({count})': 'Cart ({count})',
  'Charge {amount}': 'Singilin {amount}',
  'To pay: {amount}': 'Babayaran: {amount}',
  'Scan or search': 'I-scan o hanapin',
  'Tap a product or scan its barcode.': 'Pumindot ng produkto o i-scan ang barcode.',
  'Add {name} to cart': 'Idagdag sa cart: {name}',
  'Quantity of {name}': 'Dami: {name}',
  'Remove {name}': 'Alisin: {name}',
  'One less of {name}': 'Bawasan ng isa: {name}',
  'One more of {name}': 'Dagdagan ng isa: {name}',
  'Clear the cart?': 'Alisin lahat sa cart?',
  'Reference number (required)': 'Reference number (kailangan)',
  'Barcode not found': 'Walang ganitong barcode',
  '{name} cannot be sold until stock is added.': 'Hindi pa mabebenta ang {name}. Magdagdag muna ng stock.',
  '{name} cannot be sold until a price is saved.': 'Hindi pa mabebenta ang {name}. Lagyan muna ng presyo.',
  'The sale was not completed': 'Hindi natuloy ang benta',
  '{amount} of this cart is already paid, on receipt {receipt}. Clear it and enter the rest.':
    'Bayad na ang {amount} sa cart na ito, sa resibong {receipt}. I-clear ito at ilagay ang kulang.',
};
