import { readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseSync, types as t } from '@babel/core';
import { filipinoByEnglish } from './korvelTranslations';
import { translateVisibleText } from './translateVisibleText';

const root = join(__dirname, '../..');
const drawnProps =
  /^(title|subtitle|label|hint|error|text|message|description|actionLabel|confirmLabel|saveLabel|placeholder|closeName|aria-label|accessibilityLabel|accessibilityHint)$/;
const listedProps = /^(title|subtitle|label|hint)$/;
/** A screen reader's alone: nobody sees that one was put together on the spot, where `fillText` has to do it. */
const spokenProps = /^(aria-label|accessibilityLabel|accessibilityHint)$/;
const drawingCalls = /^(UserActionError|notify|confirm|showDialog|fillText|say|sayOnPaper|sayFailure)$/;

/** Shown when the app does not start, where nothing can be translated. */
const englishOnly = 'Morvane could not open';

/** Lessons have small drawings of screens, whose words are part of the picture. */
function sourceFiles(): string[] {
  return ['apps', 'ui'].flatMap((room) =>
    readdirSync(join(root, room), { recursive: true, encoding: 'utf8' })
      .filter(
        (file) =>
          /\.tsx?$/.test(file) &&
          !/\.test\.|gallery|Specimens|routes|testing|visuals\/\w+Screens|screens\/dev|demoData/.test(file),
      )
      .map((file) => join(root, room, file)),
  );
}

/** Every text that an expression may come to, as far as it is written out. */
function textsOf(node: t.Node | null | undefined): string[] {
  if (t.isJSXExpressionContainer(node)) return textsOf(node.expression);
  if (t.isConditionalExpression(node)) return [...textsOf(node.consequent), ...textsOf(node.alternate)];
  if (t.isLogicalExpression(node)) return [...textsOf(node.left), ...textsOf(node.right)];
  if (t.isCallExpression(node) && t.isIdentifier(node.callee, { name: 'say' })) {
    return node.arguments.flatMap((argument) => textsOf(argument));
  }
  if (t.isJSXText(node)) return [node.value.replace(/\s*\n\s*/g, ' ').trim()];
  return t.isStringLiteral(node) ? [node.value] : [];
}

function composedTextsOf(node: t.Node | null | undefined): string[] {
  if (t.isJSXExpressionContainer(node)) return composedTextsOf(node.expression);
  if (t.isConditionalExpression(node)) return [node.consequent, node.alternate].flatMap(composedTextsOf);
  return t.isTemplateLiteral(node) ? [node.quasis.map(({ value }) => value.cooked).join('1')] : [];
}

function drawnTexts(file: string): string[] {
  const source = parseSync(readFileSync(file, 'utf8'), {
    configFile: false,
    parserOpts: { plugins: ['typescript', 'jsx'] },
  });
  const texts: string[] = [];
  const addDrawn = (name: unknown, value: t.Node | null | undefined) => {
    if (drawnProps.test(String(name))) texts.push(...textsOf(value));
    if (spokenProps.test(String(name))) texts.push(...composedTextsOf(value));
  };
  t.traverseFast(source as t.File, (node) => {
    // Tabs, columns and choices stand in lists before they are drawn.
    if (t.isObjectProperty(node) && t.isIdentifier(node.key) && listedProps.test(node.key.name)) {
      texts.push(...textsOf(node.value).filter((text) => /^[A-Z]/.test(text)));
    }
    if ((t.isCallExpression(node) || t.isNewExpression(node)) && t.isIdentifier(node.callee)) {
      if (!drawingCalls.test(node.callee.name)) return;
      for (const argument of node.arguments) {
        texts.push(...textsOf(argument));
        if (!t.isObjectExpression(argument) || node.callee.name === 'fillText') continue;
        for (const property of argument.properties) {
          if (t.isObjectProperty(property) && t.isIdentifier(property.key))
            addDrawn(property.key.name, property.value);
        }
      }
    }
    if (!t.isJSXElement(node)) return;
    const { name, attributes } = node.openingElement;
    const props = attributes.filter((attribute) => t.isJSXAttribute(attribute));
    if (props.some((prop) => prop.name.name === 'translate')) return;
    for (const prop of props) addDrawn(prop.name.name, prop.value);
    if (!t.isJSXIdentifier(name, { name: 'AppText' })) return;
    const children = node.children.filter((child) => !t.isJSXText(child) || child.value.trim());
    if (children.length === 1) texts.push(...textsOf(children[0]));
  });
  return texts.filter((text) => /[A-Za-z]{2}/.test(text) && !/@|:\/\//.test(text));
}

test('every text that the app draws has its Filipino form', () => {
  const phrases = filipinoByEnglish();
  const missing = sourceFiles().flatMap((file) =>
    drawnTexts(file)
      .filter((text) => !phrases.has(text) && text !== englishOnly)
      .filter((text) => translateVisibleText(text, 'filipino') === text)
      .map((text) => `${relative(root, file)}: ${text}`),
  );
  expect(missing).toEqual([]);
});

test('one English text has one Filipino form, whichever file it stands in', () => {
  const folder = join(__dirname, 'phrases');
  const forms = new Map<string, Set<string>>();
  for (const file of readdirSync(folder)) {
    for (const phrases of Object.values(
      require(join(folder, file)) as Record<string, Record<string, string>>,
    )) {
      for (const [english, filipino] of Object.entries(phrases)) {
        forms.set(english, (forms.get(english) ?? new Set()).add(filipino));
      }
    }
  }
  expect([...forms].filter(([, { size }]) => size > 1).map(([english, all]) => [english, ...all])).toEqual(
    [],
  );
});
