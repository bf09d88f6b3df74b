import { isSoldAtGym } from '@/apps/korvel/offline/fitness/plansOfSales';
import { TRADES_OF_WORK } from '@/apps/korvel/offline/sales/saleFigures';
import {
  BUSINESS_VERTICALS,
  editionVertical,
  getBusinessVertical,
  isBusinessVertical,
  normalizeBusinessVertical,
} from './businessVerticals';

test.each([
  ['  Coffee Shop ', 'cafe'],
  ['CAFÉ', 'cafe'],
  ['Cafe\u0301', 'cafe'],
  ['Sari-Sari Store', 'retail'],
  ['Law Office', 'lawfirm'],
  ['Agri-Vet', 'duvozoz'],
  ['GYM', 'fitness'],
  ['restaurants', 'retail'],
  ['', 'retail'],
  [undefined, 'retail'],
])('business type %j is the vertical %s', (text, id) => {
  expect(normalizeBusinessVertical(text)).toBe(id);
  expect(getBusinessVertical(text).id).toBe(id);
});

test('an id is an id only as it is written', () => {
  expect(['cafe', 'Cafe', 'law firm', 'toString'].map(isBusinessVertical)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('an edition is installed for any vertical but the law firm', () => {
  const answers = ['salon', 'agrivet', 'lawfirm', 'Cafe', null].map(editionVertical);
  expect(answers).toEqual(['salon', 'duvozoz', undefined, undefined, undefined]);
});

test('the figures of sales know which trades live from their work', () => {
  const workers = BUSINESS_VERTICALS.flatMap(({ id, work }) => (work ? id : []));
  expect(workers.sort()).toEqual([...TRADES_OF_WORK]);
});

test('plans are sold in every trade that opens a gym’s door', () => {
  for (const { id, dailyWork } of BUSINESS_VERTICALS) {
    expect([id, isSoldAtGym({ businessVertical: id })]).toEqual([id, dailyWork === 'gym']);
  }
});
