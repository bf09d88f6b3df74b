/** What the cloud took in without proof, for whoever answers for the branch. */
export const toLookAtPhrases: Readonly<Record<string, string>> = {
  'To Look At': 'Titingnan',
  Look: 'Tingnan',
  'Sold before a PIN could be checked': 'Nagbenta bago pa masuri ang PIN',
  'Sold without the right to it, or after leaving':
    'Nagbenta nang walang karapatan, o nang wala na sa trabaho',
  'Sent only now: dated before the cash was handed over, or from long ago':
    'Ngayon lang dumating: may petsang bago pa i-remit ang pera, o matagal na',
  'Not counted yet: sent only after their work there had ended':
    'Hindi pa binibilang: ipinadala lang nang tapos na ang trabaho nila roon',
  'utang paid: {amount}': 'bayad sa utang: {amount}',
  'other entries: {count}': 'iba pang entry: {count}',
  'Leave these entries out?': 'Huwag isama ang mga entry na ito?',
  'They count nowhere, and nobody can send them again.':
    'Hindi sila bibilangin kahit saan, at hindi na maipapadala ulit.',
  'Leave out': 'Huwag isama',
  'A part of it was not taken': 'May bahaging hindi tinanggap',
  'Large discounts without the owner’s PIN': 'Malalaking discount nang walang PIN ng may-ari',
  'Allowed at the till, without a network': 'Pinayagan sa kaha, nang walang network',
  'Meal put on the pay of {name} without their PIN':
    'Inilagay sa sahod ni {name} ang pagkain nang walang PIN niya',
  'Took much more {name} than the recipe says':
    'Mas marami ang nagamit na {name} kaysa sa sinasabi ng recipe',
  'Sold on utang that nobody owes': 'Ibinenta nang utang pero walang nakapangalan',
  'Sold on utang beyond the limit of {name}': 'Ibinenta nang utang lampas sa limit ni {name}',
  'Voided without the owner’s PIN': 'Vinoid nang walang PIN ng may-ari',
  'Voided in this name, and sent while {name} was at the till':
    'Vinoid sa pangalang ito, at ipinadala habang si {name} ang nasa kaha',
  'Paid back in this name, and sent while {name} was at the till':
    'Nag-refund sa pangalang ito, at ipinadala habang si {name} ang nasa kaha',
  'Entered in this name, and sent while {name} was at the till':
    'Inilagay sa pangalang ito, at ipinadala habang si {name} ang nasa kaha',
  'Dishes cancelled after they were sent to the kitchen, without the owner’s PIN':
    'Mga putaheng kinansela nang nasa kusina na, nang walang PIN ng may-ari',
  'Dishes cancelled here, without the owner’s PIN. {name} has only passed it on':
    'Mga putaheng kinansela rito nang walang PIN ng may-ari. Ipinasa lang ito ng {name}',
  'Dishes cancelled in this name, and sent while {name} was at the till':
    'Mga putaheng kinansela sa pangalang ito, at ipinadala habang si {name} ang nasa kaha',
  'Goods that left with an order, and that nobody pays for':
    'Mga panindang lumabas kasama ng order, at walang nagbabayad',
  '{count} dishes': '{count} putahe',
  'Commission of {name}, above their rate': 'Komisyon ni {name} na lampas sa rate niya',
  'Plan of {name}, for more than was paid': 'Plan ni {name} na higit sa binayaran',
  'Plan of {name}, given or renewed without a sale':
    'Plan ni {name} na ibinigay o ni-renew nang walang benta',
  'entries: {count}': 'entry: {count}',
  'Paid back without the owner’s PIN': 'Nag-refund nang walang PIN ng may-ari',
  'Asks for a higher utang limit for {name}': 'Humihingi ng mas mataas na limit ng utang para kay {name}',
  'These sales are voided, and their goods are back in stock.':
    'Mavo-void ang mga bentang ito, at babalik sa stock ang mga paninda.',
  'The sale counts again, paid as it was. If that was cash, it goes into your drawer: ask the cashier for it.':
    'Bibilangin ulit ang benta, sa dating paraan ng bayad. Kung cash iyon, papasok sa drawer mo: hingin mo sa cashier.',
  'The goods count as sold again, paid as they were. If that was cash, it goes into your drawer: ask the cashier for it.':
    'Bibilangin ulit na nabenta ang mga paninda, sa dating paraan ng bayad. Kung cash iyon, papasok sa drawer mo: hingin mo sa cashier.',
  '{count} sales': '{count} benta',
  Somebody: 'May isang tao',
  'Take this back?': 'Bawiin ito?',
  'Take back': 'Bawiin',
  'All right': 'Ayos lang',
  'Allow {amount}': 'Payagan ang {amount}',
  'Count them': 'Ibilang ang mga ito',
  'Nothing was changed': 'Walang nabago',
  'Nothing to look at.': 'Walang titingnan.',
  'Voids and refunds without your PIN stand here, and whatever else nobody has proved.':
    'Dito lalabas ang mga void at refund na walang PIN mo, at iba pang walang patunay.',
  'This sale has yet to reach this device. Try again in a moment.':
    'Hindi pa dumarating sa device na ito ang bentang ito. Subukan ulit maya-maya.',
  'Somebody else decides about what you did yourself.': 'Iba ang magpapasya sa ginawa mo mismo.',
  'Voided by': 'Vinoid ni',
};
