/**
 * What the app itself has called a line of a sale or of a drawer, or noted with it. Records keep it in English, with a number or a name
 * in it, among texts that people typed: `sayName` finds these again, and leaves all others as they are.
 */
export const namePhrases = {
  'General Category': 'Iba pa',
  Uncategorized: 'Walang kategorya',
  'KG Product': 'Por kilo',
  'Transferred Products': 'Galing sa ibang branch',
  'Advance Order Deposit · {number}': 'Deposito sa advance order · {number}',
  'Advance Order Logged · {number}': 'Naitala ang advance order · {number}',
  'Advance Order Payment · {number}': 'Bayad sa advance order · {number}',
  'Catering Payment · {number}': 'Bayad sa catering · {number}',
  'Quotation Payment · {number}': 'Bayad sa quotation · {number}',
  'Part of the bill · {number}': 'Bahagi ng bill · {number}',
  'Paid by the others · {number}': 'Bayad na ng iba · {number}',
  'Deposit · {number}': 'Paunang bayad · {number}',
  'Deposit paid · {number}': 'Nabayaran nang deposito · {number}',
  'Balance payment · {number}': 'Bayad sa balanse · {number}',
  'Goods returned · {number}': 'Ibinalik ang binili · {number}',
  'Staff Meal · {name}': 'Pagkain ng staff · {name}',
  'Reward · {name}': 'Premyo · {name}',
  'Discount · Item discount': 'Discount sa item',
  'Discount · Item discount ({percent}%)': 'Discount sa item ({percent}%)',
  'Discount · {name}': 'Bawas · {name}',
  'Credit payment — {name}': 'Bayad sa utang — {name}',
  'Membership — {name}': 'Bayad sa membership — {name}',
  'Cash in · Void {number}': 'Pasok na cash · Na-void: {number}',
  'Cash out · Void {number}': 'Labas na cash · Na-void: {number}',
  'Cash in · {name}': 'Pasok na cash · {name}',
  'Cash out · {name}': 'Labas na cash · {name}',
  'Advance Order {number} · Order total {total} · Balance {balance}':
    'Advance order {number} · Kabuuan {total} · Balanse {balance}',
  'Refund for {number} · {reason}': 'Ibinalik na bayad sa {number} · {reason}',
  'Reward claim {code} processed by {name}': 'Premyo {code}, ibinigay ni {name}',
  '{program} reward · {code}': 'Premyo ({program}) · {code}',
  '{name} · Reward': '{name} · Premyo',
};
