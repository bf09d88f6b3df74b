import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { alikeLines, takenApart } from './alikeLines';

test('lines that are taken apart stand below each other, also while one of them changes', () => {
  const line = (cartLineId: string, name: string) => ({ cartLineId, catalogItemId: name, name }) as CartLine;
  const cart = [line('1', 'Kanin'), line('2', 'Lomi'), line('3', 'Kanin')];
  const shown = (...given: Parameters<typeof alikeLines>) =>
    alikeLines(...given).map((lines) => lines.map(({ cartLineId }) => cartLineId).join());
  const [rice = [line('1', 'Kanin')]] = alikeLines(cart);
  expect(shown(cart)).toEqual(['1,3', '2']);
  const noted = cart.map((each) => (each.cartLineId === '3' ? { ...each, note: 'Kalahati' } : each));
  expect(shown(noted, [], takenApart(rice))).toEqual(['1', '3', '2']);
});
