import { tilesOf } from '@/apps/korvel/services/dashboard/menuTiles';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/workspace/businessVerticals';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

test.each(BUSINESS_VERTICALS)('$name speaks Filipino too', (edition) => {
  const { tagline, description, capabilities, posSubtitle, inventorySubtitle, cards } = edition;
  const shown = [
    [tagline, description, ...capabilities, posSubtitle, inventorySubtitle],
    [edition.loadingDashboard, edition.loadingPos, edition.loadingInventory].flat(),
    tilesOf(edition).map(({ label }) => label),
    Object.values(cards),
  ].flat();
  const phrases = filipinoByEnglish();
  expect(shown.filter((text) => !phrases.has(text))).toEqual([]);
});
