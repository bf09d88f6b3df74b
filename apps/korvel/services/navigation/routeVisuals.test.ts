import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { getKorvelRouteVisual } from './routeVisuals';

test.each([
  [undefined, '/korvel/dashboard'],
  ['', '/korvel/dashboard'],
  ['/', '/korvel/dashboard'],
  ['/korvel/', '/korvel/dashboard'],
  ['/korvel/pos?workspace=tables', '/korvel/pos'],
  ['/korvel/pos/?a=/b/', '/korvel/pos'],
  ['/korvel/pos//', '/korvel/pos/'],
  ['/korvel/pos#top', '/korvel/pos#top'],
])('%j cleans to %s', (path, route) => {
  expect(cleanKorvelRoute(path)).toBe(route);
});

test.each([
  ['/korvel/pos/?mode=x', { accent: '#30B69F', image: menuPictures.pos }],
  ['/korvel/products', { accent: '#EFA437', image: menuPictures.inventory }],
  ['/korvel/catering', { accent: '#2F7D79' }],
  ['/korvel/POS', { accent: '#2F7D79' }],
])('%s looks as its table says', (path, visual) => {
  expect(getKorvelRouteVisual(path)).toEqual(visual);
});
