/*
 * Picks an icon key for goods or services from the words of their name. On loading, the word list
 * is turned into a map of plain words and a list of patterns, which later calls just read. A call
 * cuts the name at the first comma, bracket or linking word, looks up what is left word by word
 * and takes the last hit. The unit is asked when no word is known, and undefined means that there
 * is no fitting icon.
 */
import { searchForm } from '@/platform/values/searchForm';

// The words by which shops call their goods and their work, in both languages. A "*" stands for any letters, and a "-" also for a space.
const WORDS = `
basket: itlog itlogs egg eggs groceries
rice: bigas rice malagkit sinandomeng kanin lugaw goto arroz champorado
bread: pandesal pan-de tinapay bread loaf monay ensaymada sandwich burger croissant toast bun buns pandelimon putok baguette
cake: birthday birthday-candle birthday-candles cake cakes cupcake cupcakes cheesecake muffin brownie brownies mamon pie donut donuts hopia cookie cookies crinkle crinkles roll rolls leche flan bibingka puto
banana: banana saging turon
apple: apple mansanas mangga mango orange kalamansi fruit prutas ubas grapes pakwan papaya avocado buko melon
carrot: carrot bawang garlic sibuyas onion luya ginger kamatis tomato patatas potato gulay repolyo talong okra ampalaya sitaw kalabasa upo sili
flower: flower flowers bulaklak rose seeds fertilizer urea compost vermicast potash sulfate facial massage masahe hilot spa plant plants
can: sardinas sardines tuna corned afritada luncheon canned cocktail
meal: *silog adobo sinigang pancit pasta mami canton noodles bihon misua sotanghon spaghetti macaroni ulam lomi lumpia fries chicken manok baboy baka isda fish bangus tilapia sisig kare* lechon caldereta menudo tinola nilaga bulalo batchoy palabok siomai siopao kwek* pizza soup sopas meal platter
snowflake: hotdog hotdogs tocino longganisa nuggets tapa frozen ice yelo popsicle
coffee: coffee kape barako latte americano espresso cappuccino macchiato mocha tsokolate
cup: drink softdrink softdrinks soda cola juice tea iced frappe smoothie shake halo* sago gulaman lemonade cup cups tumbler straw straws
bottle: toyo suka patis mantika oil ketchup sauce vinegar syrup mayonnaise gata tubig water beer wine gin rum brandy lambanog bottle galon gallon jug polish acetone
milk: milk gatas evaporada condensada creamer cream yogurt
soap: soap sabon shampoo conditioner detergent bareta toothpaste sanitizer dishwashing fabcon softener starch lotion
spray: bleach disinfectant alcohol insecticide herbicide fungicide pesticide freshener spray cleaner
baby: diaper diapers lampin baby
heart: napkin napkins toothbrush deodorant razor cotton tissue lipstick makeup manicure pedicure nail* gel lashes eyebrow waxing threading foot
medicine: gamot medicine vitamin vitamins paracetamol ointment bandage gauze dewormer* syringe syringes gloves mask masks consultation consult checkup check-up vaccine vaccination injection extraction dental tooth teeth braces laboratory urinalysis cbc x-ray ultrasound ecg nebulization dressing suturing certificate
scissors: haircut gupit rebond rebonding hair keratin blowdry blow-dry highlights balayage perm shave ahit
pet: dog cat aso pusa pet kibble litter
package: asukal sugar asin salt harina flour vetsin feeds pellet crumble mash corn mais bran darak sack sako semento
hammer: cement hammer nail pako hollow gravel sand buhangin graba brick tile tiles plywood lumber kahoy grout
tool: screw turnilyo bolt pliers screwdriver wrench bar tubular purlin angle faucet gripo pipe tubo elbow tee coupling padlock hinge knob saw blade disc shovel drill rod wire-mesh
paint: paint pintura enamel latex primer thinner brush roller sealer varnish
bulb: bulb ilaw wire kable outlet switch breaker extension cord battery baterya flashlight candle candles kandila posporo match lighter conduit socket
shirt: shirt tshirt t-shirt damit pants shorts polo uniform wash laba laundry dry fold press ironing plantsa comforter kumot kurtina curtain blanket towel tuwalya barong gown
shoe: shoe shoes sapatos tsinelas slippers boots sandals sneakers sneaker
watch: watch relo
gem: ring singsing necklace kwintas earrings hikaw bracelet
phone: phone load charger cellphone sim case
laptop: laptop computer printing print photocopy xerox mouse keyboard usb internet
headphones: earphones headphones headset speaker
car: tire gulong gasoline gasolina diesel motor carwash
book: notebook book libro papel paper envelope folder
pen: ballpen pen pencil lapis marker eraser crayon crayons
dumbbell: gym workout training trainer membership day-pass pass class yoga zumba boxing protein whey
gift: chips chichirya crackers chicharon cornick mani candy kendi lollipop gum marshmallow polvoron biscuit biskwit wafer chocolate gift regalo
chair: chair upuan table mesa furniture cabinet
`;

/**
 * Holds pairs such as "birthday-candle" as well as single words. A word listed under two icons
 * keeps the first, so the order of the lines matters.
 */
const exact = new Map<string, string>();
/**
 * Tried from the top, in the order of the list, when a word has no exact entry.
 */
const patterns: Array<[pattern: RegExp, icon: string]> = [];
for (const line of WORDS.trim().split('\n')) {
  const [icon = '', words = ''] = line.split(': ');
  for (const word of words.split(' ')) {
    // Replaces one "*" per word, and the anchors make the pattern cover the whole word: "*silog"
    // becomes ^.*silog$, which fits "tapsilog" but not "silogan". Other characters with a meaning
    // in regular expressions would keep it.
    if (word.includes('*')) patterns.push([new RegExp(`^${word.replace('*', '.*')}$`), icon]);
    else if (!exact.has(word)) exact.set(word, icon);
  }
}

/**
 * An exact entry beats a pattern: "nail" is listed under hammer and gives that, while "nails" has
 * no entry and falls to "nail*" under heart.
 */
const iconOfWord = (word: string): string | undefined =>
  exact.get(word) ?? patterns.find(([pattern]) => pattern.test(word))?.[1];

/**
 * Units that say something about the look of the goods; others, such as "pcs", give no icon.
 */
const iconOfUnit: Readonly<Record<string, string>> = { can: 'can', bottle: 'bottle' };

/** The key of the built-in icon that a name calls for: "Banana Ketchup, Hot" is a bottle, "Gupit ng Bata" is scissors. */
export function guessIcon(name: string | undefined, unit?: string): string | undefined {
  // The word for the thing itself comes before those for what it is made of, what is in it, and whom it is
  // for.
  const [head = ''] = searchForm(name).split(/,|\(| (?:in|with|for|na|ng|at|sa|para|w\/) /);
  // Each word is first tried joined to the one before it: in "birthday candle" the second word is
  // looked up as "birthday-candle" and gives cake, where "candle" alone would give bulb. The first
  // word has no predecessor, so its joined key finds nothing. Unknown words yield an empty list,
  // which flatMap drops.
  const found = head
    .split(/[\s/&]+/)
    .flatMap((word, index, words) => exact.get(`${words[index - 1]}-${word}`) ?? iconOfWord(word) ?? []);
  // The last hit wins because the thing itself tends to stand at the end: "banana ketchup 320 g"
  // finds banana, then bottle, and becomes a bottle. "Liver Spread" has no known word, so its unit
  // "can" decides.
  return found.at(-1) ?? iconOfUnit[unit ?? ''];
}
