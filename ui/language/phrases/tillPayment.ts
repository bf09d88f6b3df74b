/** Paying at the till: rewards, gift codes and meals on the payroll. */
export const tillPaymentPhrases: Readonly<Record<string, string>> = {
  // Rewards
  'Add to this sale': 'Isama sa bentang ito',
  'Claim Reward': 'Kunin ang reward',
  'Reward not applied': 'Hindi naisama ang reward',
  'For members': 'Para sa mga member',
  '{missing} more points needed': 'Kulang pa ng {missing} points',
  '{missing} more stamps needed': 'Kulang pa ng {missing} stamps',
  '{value} of {needed} points': '{value} points · {needed} ang kailangan',
  '{value} of {needed} stamps': '{value} stamps · {needed} ang kailangan',
  'This customer has no active Points, Punch, or Membership card.':
    'Walang active na Points, Punch, o Membership card ang customer na ito.',
  'Put the goods into the cart first: this comes off their bill.':
    'Ilagay muna sa cart ang bibilhin: ibabawas ito sa bayarin.',
  'Add the POS discount value in this reward’s catalogue setup before claiming it.':
    'Ilagay muna sa setup ng reward kung magkano ang ibabawas bago ito kunin.',
  'Add a valid POS item ID, SKU, or exact name in this reward’s catalogue setup.':
    'Ilagay sa setup ng reward ang tamang item ID, SKU, o eksaktong pangalan ng produkto.',
  'This reward is in the sale already.': 'Nasa bentang ito na ang reward.',
  'This reward is out of stock.': 'Walang stock ang reward na ito.',
  'This customer card is not known here.': 'Hindi kilala dito ang customer card na ito.',
};
