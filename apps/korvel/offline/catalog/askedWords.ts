import { searchForm } from '@/platform/values/searchForm';

// What people ask for, and what stands on the label instead: an English name is found by its Filipino word, and the other way round.
const ASKED = `
sardinas: sardines
tubig: water
yosi sigarilyo: sigarilyo cigarette cigarettes
cigarette: sigarilyo
softdrinks soda: softdrink cola
serbesa alak: beer
alak: gin rum brandy lambanog wine
gatas: milk evaporada condensada evaporated condensed
kape: coffee
kendi: candy lollipop
sabon: soap detergent dishwashing
panlaba: detergent
itlog: egg eggs
egg: itlog
rice: bigas
sugar: asukal
salt: asin
garlic: bawang
onion: sibuyas
ginger: luya
tomato: kamatis
potato: patatas
flour: harina
bread: tinapay pandesal monay ensaymada tasty
tinapay: bread loaf buns
chichirya tsitsirya: chips crackers cornick chicharon
biskwit: biscuit biscuits cookies wafer crackers
baterya: battery
bombilya ilaw: bulb
candle: kandila
match: posporo
mosquito coil: katol
charcoal: uling
yelo: ice
ice: yelo
mani: peanut
manok: chicken
baboy: pork
baka: beef
isda: fish tuna
mais: corn
gata: coconut
pasador: napkin
lampin: diaper
suklay: comb
lapis: pencil
papel: paper
pandikit: glue
pambura: eraser
sako: sack
semento: cement
buhangin: sand
graba: gravel
kabilya: deformed
yero: gi corrugated rib-type
kahoy tabla: lumber plywood
pako: nail nails
alambre: wire
kable: wire cable
pintura: paint latex enamel
brotsa: brush
liha: sandpaper
tubo: pipe
gripo: faucet
bisagra: hinge hinges
kandado: padlock
martilyo: hammer
pala: shovel
plais: pliers
lagari: hacksaw saw
guwantes: gloves
gupit: haircut
laba: wash laundry
gamot: medicine paracetamol tablet
`;

/** What some write in two words, and others in one: "Pan de Sal" is found as "pandesal". */
const WRITTEN_TOGETHER = ['pandesal', 'pandecoco', 'milktea', 'icecream', 'icecandy'];

const askedAs = new Map<string, Set<string>>();
for (const line of ASKED.trim().split('\n')) {
  const [asked = '', named = ''] = line.split(': ');
  for (const word of named.split(' ')) {
    askedAs.set(word, new Set([...(askedAs.get(word) ?? []), ...asked.split(' ')]));
  }
}

/** The words under which people ask for goods of this name, and which it lacks. */
export function askedWords(name: string | undefined): string {
  const words = searchForm(name).split(/[^\p{L}\d-]+/u);
  const together = words.join('');
  const asked = new Set([
    ...words.flatMap((word) => [...(askedAs.get(word) ?? [])]),
    ...WRITTEN_TOGETHER.filter((word) => together.includes(word)),
  ]);
  return [...asked].filter((word) => !words.includes(word)).join(' ');
}
