/*
 * Drives the path from an English text to its Filipino one without a screen. An exact phrase comes
 * first, then a short list of patterns, and at last the dates alone; whatever none of them knows
 * must come back unchanged. Sentences with values are made by `fillText` first, as the translator
 * recognises them by what was made there. The sentences kept and the list of untranslated texts
 * outlive a single test, so the cases are written to hold whatever ran before them.
 */
import { fillText } from '@/platform/values/filledText';
import { korvelTranslations } from './korvelTranslations';
import { translateKey } from './translateKey';
import { translatePaperText } from './translateStoredText';
import { translateFacts, translateVisibleText } from './translateVisibleText';
import { listUntranslated } from './untranslated';

// "Loading…" has no space after its word, so no pattern takes it and it needs a phrase of its own.
// "5 items" does fit one: `counted` has no entry for "items", so the word falls back to "item".
test.each([
  ['Save', 'I-save'],
  ['Loading…', 'Sandali lang…'],
  ['Loading sales…', 'Kinukuha ang sales…'],
  ['Loading sales...', 'Kinukuha ang sales...'],
  ['Last checked:   9:41', 'Huling check: 9:41'],
  ['Published  Monday', 'Inilabas Monday'],
  ['3 unread', '3 hindi pa nababasa'],
  ['12 selected', '12 napili'],
  ['1 item', '1 item'],
  ['5 items', '5 item'],
])('"%s" becomes "%s"', (english, filipino) => {
  expect(translateVisibleText(english, 'filipino')).toBe(filipino);
  expect(translateVisibleText(english, 'english')).toBe(english);
});

// Near misses of the phrases and patterns. The comma in "1,200" and the minus of "-3" are no
// digits, "PublishedMonday" lacks the space, and phrases are looked up by exact case and spacing.
test.each([
  '1,200 items',
  '-3 unread',
  'PublishedMonday',
  'save',
  ' Save',
  'Loading sales',
  '₱17.00',
  'Load\ning a…',
])('"%s" stays as written', (text) => {
  expect(translateVisibleText(text, 'filipino')).toBe(text);
});

// The value holds "$&", which `String.replace` would read as the matched text, and braces that
// look like another placeholder. Both must come out as they went in.
test('a sentence with values is said in Filipino around them, whatever they hold', () => {
  const template = '{business} will be closed. You can open it again from the login page of this device.';
  const text = fillText(template, { business: 'Kape $& {next}' });
  expect(translateVisibleText(text, 'english')).toMatch(/^Kape \$& \{next\} will be closed\./);
  expect(translateVisibleText(text, 'filipino')).toMatch(/^Isasara ang Kape \$& \{next\}\./);
});

test('what is drawn again stays Filipino, however many other sentences were made in between', () => {
  const count = (many: number) => fillText('{count} refunds', { count: many });
  // Negative counts, so that the loop below, which starts at 0, never makes these two sentences
  // anew.
  const [heading, forgotten] = [count(-1), count(-2)];
  for (let many = 0; many < 12_000; many += 1) {
    count(many);
    // Draws the heading at 0, 5,000 and 10,000. That keeps it through all 12,000 sentences, while
    // the other one is never drawn and gets lost.
    if (many % 5_000 === 0) translateVisibleText(heading, 'filipino');
  }
  expect(translateVisibleText(heading, 'filipino')).toBe('-1 refund');
  // A till that is open for weeks doesn't keep all that it ever said.
  expect(translateVisibleText(forgotten, 'filipino')).toBe(forgotten);
});

test.each([
  ['Dec 24', 'Dis 24'],
  ['Thu, Dec 24', 'Huw, Dis 24'],
  ['Nov 26 – Dec 25, 2026', 'Nob 26 – Dis 25, 2026'],
  ['Aug 3, 9:46 PM · #0057', 'Ago 3, 9:46 PM · #0057'],
  ['Sunday, October 4, 2026', 'Linggo, Oktubre 4, 2026'],
  ['January 2027', 'Enero 2027'],
  ['Jun 2 kilo', 'Jun 2 kilo'],
  ['Jun Dela Cruz', 'Jun Dela Cruz'],
  ['Jun', 'Jun'],
  ['Mon', 'Mon'],
  ['April', 'April'],
])('the date "%s" becomes "%s", alone and in a sentence', (english, filipino) => {
  expect(translateVisibleText(english, 'filipino')).toBe(filipino);
  // Only the end is compared, so the wording around the date is free to change. The expected dates
  // hold no characters that are special in a pattern and can go in unescaped.
  expect(translateVisibleText(fillText('Due {date}', { date: english }), 'filipino')).toMatch(
    new RegExp(` ${filipino}$`),
  );
});

test('facts beside each other are said one by one, whatever stands between them', () => {
  const days = fillText('{from} to {to}', { from: 'Dec 28', to: 'Dec 30' });
  expect(translateFacts(`Boyet · ${days} · Aug 3, 2026`, 'filipino')).toBe(
    'Boyet · Dis 28 hanggang Dis 30 · Ago 3, 2026',
  );
  // "Sales" is in `typed` and stays, though the fact beside it is translated.
  expect(translateFacts('Sales · Yesterday', 'filipino', ['Sales'])).toBe('Sales · Kahapon');
  // Paper finds no form for the whole line and goes on to the stored texts, which split it at the
  // same dots.
  expect(translatePaperText(`Boyet · ${days}`, 'filipino')).toBe('Boyet · Dis 28 hanggang Dis 30');
});

// An amount is the dearest case, as it falls through every step. The four entries of `patterns`
// make up four of the five tests, so a further pattern breaks this count.
test('drawing a text costs at most two looks and five pattern tests', () => {
  translateVisibleText('Save', 'filipino');
  const looks = jest.spyOn(Map.prototype, 'get');
  const patternTests = jest.spyOn(RegExp.prototype, 'exec');
  // In development the text would also go to `noteUntranslated`, whose `test` calls `exec` and
  // would be counted.
  const development = jest.replaceProperty(globalThis as { __DEV__?: boolean }, '__DEV__', false);
  translateVisibleText('₱1,250.00', 'filipino');
  // Read before `mockRestore` clears the calls, and before `expect` can add any of its own.
  const cost = [looks.mock.calls.length, patternTests.mock.calls.length];
  development.restore();
  looks.mockRestore();
  patternTests.mockRestore();
  expect(cost).toEqual([2, 5]);
});

// Only texts with two Latin letters in a row are noted, which leaves the amount out; "Save" has a
// form and returns earlier. Other tests add to the same list, hence `toContain`.
test('texts drawn without a Filipino form are listed, amounts are not', () => {
  translateVisibleText('Not in any phrase file', 'filipino');
  translateVisibleText('₱1,250.00', 'filipino');
  translateVisibleText('Save', 'filipino');
  expect(listUntranslated()).toContain('Not in any phrase file');
  expect(listUntranslated()).not.toContain('₱1,250.00');
  expect(listUntranslated()).not.toContain('Save');
});

test('a key is answered in the chosen language, else in English, else by itself', () => {
  expect(translateKey('language', 'filipino')).toBe('Wika');
  expect(translateKey('language', 'english')).toBe('Language');
  expect(translateKey('no_such_key', 'filipino')).toBe('no_such_key');
  // Every plain object inherits `constructor`, so a bare lookup would answer with a function.
  expect(translateKey('constructor', 'english')).toBe('constructor');
});

test('every key that callers ask for has a text', () => {
  const asked = [
    'language',
    'branch',
    'back_to_login',
    'choose_business_branch',
    'choose_business_branch_subtitle',
    'incorrect_login',
    'loading_business_access',
    'login_activity',
    'login_activity_empty',
    'login_activity_subtitle',
    'login_not_configured',
    'no_login_activity',
    'permission_matrix',
    'permission_owner_note',
    'permission_owner_only',
    'permission_tap_note',
    'save_permissions',
    'user_email',
  ];
  // An empty text counts as missing too. Comparing the list itself makes a failure name the keys.
  const missing = asked.filter(
    (key) => !korvelTranslations.english[key] || !korvelTranslations.filipino[key],
  );
  expect(missing).toEqual([]);
});
