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

test('what is searched from a later version on is found in the records of before, too', async () => {
  const before = declarePlainRecords({ ...shared, fields: { name, words: longText('Words') } });
  await before.save([{ ...shop, id: '1', name: 'Ana', words: 'Rice', createdAt: '', updatedAt: '' }]);
  const later = declarePlainRecords({
    ...shared,
    fields: { name, words: longText('Words', { isSearched: true }) },
  });
  const found = { where: 'instr(search, ?) > 0', params: ['rice'] };
  expect(await later.count(shop, found)).toBe(1);
});
