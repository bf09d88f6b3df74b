/** What is cooked ahead, and where the supplies of a kitchen go. */
export const kitchenOffice = {
  'Cook first, sell servings later.': 'Lutuin muna, saka ibenta bawat order.',
  'Start a batch': 'Magluto ng maramihan',
  'Start batch': 'Magluto',
  'Starting a batch deducts its recipe ingredients. Selling the menu item then deducts only a prepared serving.':
    'Ibabawas ngayon ang mga sangkap ng recipe. Pag naibenta, isang nalutong order na lang ang ibabawas.',
  'Select batch menu item': 'Piliin ang lulutuin',
  'Select a recipe-linked menu item first.': 'Pumili muna ng nasa menu na may recipe.',
  'Planned yield': 'Balak na dami',
  'Actual yield': 'Nalutong dami',
  'Batch not started': 'Hindi nasimulan ang luto',
  'Batch not closed': 'Hindi naisara ang luto',
  'Planned batch yield must be greater than zero.': 'Dapat higit sa zero ang balak na dami.',
  'Actual yield must be greater than zero.': 'Dapat higit sa zero ang nalutong dami.',
  '{name} is made to order now. From this batch on, the till sells only what is ready.':
    'Niluluto ang {name} kapag may umorder. Simula sa lutong ito, ang handa na lang ang mabebenta.',
  'Recipe v{version} · {station} · opened {time}': 'Recipe v{version} · {station} · niluto {time}',
  'Planned {planned} · Actual {actual}': 'Balak {planned} · Naluto {actual}',
  'Close as waste': 'Itapon ang tira',
  Complimentary: 'Ipamigay',
  Closed: 'Sarado na',
  'Close empty': 'Isara na',
  'No dish has a recipe yet': 'Wala pang may recipe sa menu',
  'A recipe says what a batch takes out of stock.': 'Sa recipe makikita kung anong sangkap ang ibabawas.',
  'Nothing is cooked ahead yet': 'Wala pang lutong nakahanda',
  'Ingredients become prepared servings once—never twice.':
    'Isang beses lang ibinabawas ang sangkap, hindi dalawa.',
  // In the form of a dish
  'This recipe applies from': 'Gagamitin ang recipe simula',
  'Until that day, the dish is made as before.': 'Hanggang sa araw na iyon, dating recipe pa rin.',
  'Cooked ahead in batches: the till sells what is ready':
    'Niluluto nang maramihan: ang handa na lang ang mabebenta',
  'Recipe versions': 'Mga dating recipe',
  '{count} versions': '{count} bersyon',
  'A new recipe applies from {date}': 'May bagong recipe simula {date}',
  Scheduled: 'Nakatakda',
  'In use': 'Ginagamit',
  'Earlier recipe': 'Dating recipe',
  'Use now': 'Gamitin na',
  'Use this recipe now?': 'Gamitin na ang recipe na ito?',
  'From the next order on, {recipe} is what the dish takes out of stock.':
    'Sa susunod na order, ang {recipe} na ang ibabawas sa stock.',
} satisfies Readonly<Record<string, string>>;
