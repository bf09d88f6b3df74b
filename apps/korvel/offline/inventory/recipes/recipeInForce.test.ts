import { recipeInForce, statusOfRecipe } from './recipeInForce';
import type { Activation, RecipeVersion } from './types';

type Said = [from: string, ends?: true];

const version = (id: string, said: Said[], more: object = {}) => {
  const activations = said.map(
    ([from, ends], index): Activation => ({
      id: `${id}${index}`,
      seq: index + 1,
      at: '1',
      deviceId: '',
      from,
      ends,
    }),
  );
  return { id, version: Number(id), createdAt: '', activations, ...more } as RecipeVersion;
};
const earlier = (id: string, active: boolean, effectiveFrom: string, effectiveTo?: string) =>
  version(id, [], { activations: undefined, active, effectiveFrom, effectiveTo });

test.each<[string, RecipeVersion[], string | undefined, string | undefined]>([
  [
    'a version planned for later leaves the one before in force until then',
    [version('1', [['1']]), version('2', [['7']])],
    '1',
    '2',
  ],
  ['an earlier one can be taken up again', [version('1', [['1'], ['3']]), version('2', [['2']])], '1', '1'],
  [
    'what was called off before its day never begins',
    [version('1', [['1']]), version('2', [['7'], ['4', true]])],
    '1',
    '1',
  ],
  [
    'nothing comes back when the last one ends',
    [version('1', [['1']]), version('2', [['2'], ['7', true]])],
    '2',
    undefined,
  ],
  ['the branch has its own', [version('5', [['4']]), version('2', [['1']], { branchId: 'main' })], '2', '2'],
  ['a draft is not in force', [version('1', [])], undefined, undefined],
  ['two of one moment: the higher number', [version('1', [['1']]), version('2', [['1']])], '2', '2'],
  [
    'earlier versions say it in their head',
    [earlier('1', false, '1', '3'), earlier('2', true, '3')],
    '2',
    '2',
  ],
  ['and ended there, too', [earlier('1', false, '1', '3')], undefined, undefined],
])('%s', (_what, versions, now, later) => {
  for (const all of [versions, [...versions].reverse()]) {
    expect([recipeInForce(all, '5')?.id, recipeInForce(all, '8')?.id]).toEqual([now, later]);
  }
});

test('a version says how it stands among the others', () => {
  const all = [version('1', [['1']]), version('2', [['2']]), version('3', [['7']]), version('4', [])];
  expect(all.map((recipe) => statusOfRecipe(recipe, all, '5'))).toEqual([
    'archived',
    'active',
    'scheduled',
    'draft',
  ]);
});
