import { generateInternalBarcode, generateReadableSku } from '@/apps/korvel/offline/catalog/productCodes';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { agriVetShelves } from './agriVet';
import { cafeShelves } from './cafe';
import { hardwareShelves } from './hardware';
import { sariSariShelves } from './sariSari';

/** One product that a new shop can put on its shelf with a tap. */
export interface SuggestedProduct {
  /** Of our own numbers: the maker's is scanned once the goods are there. */
  barcode: string;
  sku: string;
  name: string;
  category: string;
  size?: string;
  unit: string;
  /** Absent for supplies that are not sold. */
  price?: number;
  iconKey: string;
  /** Of a kitchen or a bar, which never runs out of what it makes. */
  isMade: boolean;
  /** Sold as so many pieces, each cut to a length. */
  tracksMeters?: boolean;
}

const shelves = {
  sari_sari: sariSariShelves,
  cafe: cafeShelves,
  hardware: hardwareShelves,
  agri_vet: agriVetShelves,
} as const;

export type StarterShop = keyof typeof shelves;

export const starterShops: ReadonlyArray<{ key: StarterShop; label: string }> = [
  { key: 'sari_sari', label: 'Sari-sari store' },
  { key: 'cafe', label: 'Café' },
  { key: 'hardware', label: 'Hardware store' },
  { key: 'agri_vet', label: 'Agri-vet supply' },
];

/** The first letters of each shop's codes. */
const codes: Readonly<Record<StarterShop, string>> = {
  sari_sari: 'SS',
  cafe: 'CF',
  hardware: 'HW',
  agri_vet: 'AV',
};

const shopOfVertical: Partial<Record<BusinessVerticalId, StarterShop>> = {
  cafe: 'cafe',
  resto: 'cafe',
  hardware: 'hardware',
  duvozoz: 'agri_vet',
};
export const starterShopFor = (vertical: BusinessVerticalId): StarterShop =>
  shopOfVertical[vertical] ?? 'sari_sari';

function read(shop: StarterShop): SuggestedProduct[] {
  let [category, iconKey, isMade] = ['', '', false];
  const taken: string[] = [];
  return shelves[shop].split('\n').flatMap((line) => {
    const [first = '', size = '', measure = '', price = ''] = line.split('|').map((cell) => cell.trim());
    if (first.startsWith('# ')) {
      [category, iconKey, isMade] = [first.slice(2), size, measure === 'made to order'];
      return [];
    }
    if (!first) return [];
    const [unit = '', cut] = measure.split(', ');
    // Its letters take the place of a brand's.
    const sku = generateReadableSku({ brand: codes[shop], name: first, size: size || unit }, taken);
    taken.push(sku);
    return {
      barcode: generateInternalBarcode(sku),
      sku,
      name: size ? `${first} ${size}` : first,
      category,
      size: size || undefined,
      unit,
      price: price ? Number(price) : undefined,
      iconKey,
      isMade,
      ...(cut && { tracksMeters: true }),
    };
  });
}

const catalogs = new Map<StarterShop, readonly SuggestedProduct[]>();

export function starterCatalog(shop: StarterShop): readonly SuggestedProduct[] {
  const known = catalogs.get(shop) ?? read(shop);
  catalogs.set(shop, known);
  return known;
}
