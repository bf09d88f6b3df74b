import { declarePlainRecords } from './plainRecords';
import { longText, text } from './recordFields';

const shop = { businessId: 'b1', branchId: 'main' };
const name = text('Name', { needed: 'Enter a name.', isSearched: true });
const shared = {
  name: 'test_notes',
  called: 'Note',
  listedBy: 'name',
  access: { dataset: 'purchasing', read: [], add: [], change: [], remove: [] },
} as const;

test('records of before are found by what is searched now, whichever fields a later version adds or leaves out', async () => {
  const declare = (isSearched?: true) =>
    declarePlainRecords({ ...shared, fields: { name, words: longText('Words', { isSearched }) } });
  const found = { where: 'instr(search, ?) > 0', params: ['rice'] };
  await declare().save([{ ...shop, id: '1', name: 'Ana', words: 'Rice', createdAt: '', updatedAt: '' }]);
  expect(await declare(true).count(shop, found)).toBe(1);
  expect(await declare().count(shop, found)).toBe(0);
});
