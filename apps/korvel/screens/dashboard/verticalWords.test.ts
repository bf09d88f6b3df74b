import { BUSINESS_VERTICALS } from '@/apps/korvel/services/workspace/businessVerticals';
import {
  VERTICAL_DASHBOARD_BUTTONS,
  VERTICAL_DASHBOARD_COPY,
} from '@/apps/korvel/services/workspace/verticalDashboardTiles';
import { VERTICAL_TERMINOLOGY } from '@/apps/korvel/services/workspace/verticalTerminology';
import { filipinoByEnglish } from '@/ui/language/korvelTranslations';

test.each(BUSINESS_VERTICALS)('$name speaks Filipino too', ({ id, tagline, description, capabilities }) => {
  const terms = VERTICAL_TERMINOLOGY[id];
  const shown = [
    [tagline, description, ...capabilities],
    [terms.posSubtitle, terms.inventorySubtitle],
    [terms.loadingDashboard, terms.loadingPos, terms.loadingInventory].flat(),
    VERTICAL_DASHBOARD_BUTTONS[id].map(({ label }) => label),
    Object.values(VERTICAL_DASHBOARD_COPY[id]),
  ].flat();
  const phrases = filipinoByEnglish();
  expect(shown.filter((text) => !phrases.has(text))).toEqual([]);
});
