/** What the trades beside shops and cafés say: clinics, gyms, salons, laundries. */
export const editionPhrases: Readonly<Record<string, string>> = {
  'Walk-in': 'Walk-in',
  'Add your first service': 'Idagdag ang unang serbisyo',
  'Add service': 'Bagong serbisyo',
  'People who are treated here': 'Mga ginagamot dito',
  'People who train here': 'Mga nag-eensayo rito',
  'People who eat here': 'Mga kumakain dito',
  'People who come back': 'Mga suki ninyo',
  'Add patient': 'Magdagdag ng pasyente',
  'Add member': 'Magdagdag ng member',
  'Add guest': 'Magdagdag ng guest',
  'Add client': 'Magdagdag ng kliyente',
  'Until then, your services and their prices are among your products.':
    'Sa ngayon, nasa listahan ng produkto ang mga serbisyo ninyo at ang presyo nila.',
  'Go to the products': 'Pumunta sa mga produkto',
  'Until then, search the sales for the name of whoever did the service.':
    'Sa ngayon, hanapin sa mga benta ang pangalan ng gumawa ng serbisyo.',
  'Whose laundry?': 'Kaninong labada?',
  'Whose it is, how many bags, when it is needed': 'Kanino, ilang bag, kailan kailangan',
  'Go to the POS': 'Pumunta sa POS',
  'Until then, printers are under Accessories, how customers pay under Cashbox, and what staff may do under Roles.':
    'Sa ngayon, nasa Accessories ang printer, nasa Kaha ang mga paraan ng pagbabayad, at nasa Mga role ang puwedeng gawin ng staff.',
  'Until then, print a slip of each order for the kitchen. What is not paid yet is under Open bills.':
    'Sa ngayon, i-print ang slip ng bawat order para sa kusina. Nasa mga bukas na bill ang hindi pa bayad.',
  'Go to the open bills': 'Pumunta sa mga bukas na bill',
  'What it costs you': 'Magkano ang gastos mo rito',
  'Photo and description': 'Litrato at detalye',
  'New service': 'Bagong serbisyo',
  'Edit service': 'Baguhin ang serbisyo',
  'Save service': 'I-save',
  'Until then, the devices on which staff use a quick PIN are under Roles.':
    'Sa ngayon, nasa Mga role ang mga device na may quick PIN ang staff.',
  'Go to the roles': 'Pumunta sa mga role',
};
