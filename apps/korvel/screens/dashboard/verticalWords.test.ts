import { tilesOf } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import { emptyCartOf } from '@/apps/korvel/services/pos/tillWords';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

test.each(BUSINESS_VERTICALS)('$name speaks Filipino too', (edition) => {
  const { tagline, description, capabilities, posSubtitle, inventorySubtitle, cards } = edition;
  const shown = [
    [tagline, description, ...capabilities, posSubtitle, inventorySubtitle],
    [edition.loadingDashboard, edition.loadingPos, edition.loadingInventory].flat(),
    tilesOf(edition).map(({ label }) => label),
    Object.values({ ...cards, ...edition.people, ...edition.handover }),
    Object.values({ ...edition.whose, ...edition.landing }),
    [edition.noteOfService, edition.missingPhotos, emptyCartOf(edition.id)],
    edition.menu.links.flatMap((entry) => (typeof entry === 'string' ? [] : [entry.label])),
    edition.menu.bar.add.label,
    edition.menu.bar.add.shortLabel,
    edition.menu.bar.stock.shortLabel,
  ].flat();
  const phrases = filipinoByEnglish();
  expect(shown.filter((text) => text && !phrases.has(text))).toEqual([]);
});
