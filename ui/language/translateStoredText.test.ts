import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseSync, types as t } from '@babel/core';
import { storedWordsOf, translatePaperText, translateStoredText } from './translateStoredText';

test.each([
  ["Ana's Jr.'s business-app PIN was reset", "Pinalitan ang PIN ni Ana's Jr."],
  ['Check 0042: cleared', 'Tseke 0042: pumasok na'],
  ['Banana Bread · +72 units · PO delivery: PO-7', 'Banana Bread · +72 piraso · Dumating mula sa PO-7'],
  ['Nails, 100 to 200 units', 'Nails, 100 to 200 units'],
  ['Na-void: mali ang bilang', 'Na-void: mali ang bilang'],
  [
    'Bigas · Selling price: ₱50.00 → ₱52.00 · Unit: kg → sako',
    'Bigas · Presyo: ₱50.00 → ₱52.00 · Unit: kg → sako',
  ],
])('"%s" is told as "%s"', (stored, filipino) => {
  expect(translateStoredText(stored, 'filipino')).toBe(filipino);
  expect(translatePaperText(stored, 'filipino')).toBe(filipino);
  expect(translateStoredText(stored, 'english')).toBe(stored);
});

test('a fact that somebody typed stays as they typed it', () => {
  expect(translateStoredText('Sales · ₱50.00 · Expense recorded', 'filipino', ['Sales'])).toBe(
    'Sales · ₱50.00 · Naitala ang gastos',
  );
  expect(translateStoredText('Sales', 'filipino', ['Sales'])).toBe('Sales');
});

test('a search finds how records say it: of a sentence, the longest piece between its values', () => {
  expect(storedWordsOf('pinalitan ang PIN', 'filipino')).toEqual(["'s business-app PIN was reset"]);
  expect(storedWordsOf('kaha', 'filipino')).toContain('Cashbox opened');
  expect(storedWordsOf('kaha', 'english')).toEqual([]);
});

const services = join(__dirname, '../../apps/korvel/services');

/** Answers the texts of a node, with a word for each value that is put into it. */
function textsOf(node: t.Node | null | undefined): string[] {
  if (t.isConditionalExpression(node)) return [node.consequent, node.alternate].flatMap(textsOf);
  if (t.isTemplateLiteral(node)) {
    const values = node.expressions.map((value) => textsOf(value as t.Node)[0] ?? '7');
    return [node.quasis.map(({ value }, place) => value.cooked + (values[place] ?? '')).join('')];
  }
  return t.isStringLiteral(node) ? [node.value] : [];
}

test('whatever the trail is told reads in Filipino', () => {
  const told: string[] = [];
  for (const file of readdirSync(services, { recursive: true, encoding: 'utf8' })) {
    if (!/\.ts$/.test(file) || /\.test\.|Feature/.test(file)) continue;
    const source = readFileSync(join(services, file), 'utf8');
    if (!source.includes('summary: ')) continue;
    const options = { configFile: false, parserOpts: { plugins: ['typescript' as const] } };
    t.traverseFast(parseSync(source, options) as t.File, (node) => {
      if (t.isObjectProperty(node) && t.isIdentifier(node.key, { name: 'summary' }))
        told.push(...textsOf(node.value));
    });
  }
  expect(told.length).toBeGreaterThan(50);
  expect(
    told.filter((text) => /[A-Za-z]{2}/.test(text) && translateStoredText(text, 'filipino') === text),
  ).toEqual([]);
});
