import { writtenExpiry } from './inventoryExpiry';
import { expiryCases } from './testing/expiryCases';

test.each(expiryCases)('who types %j as an expiry is warned on %j', (typed, day) => {
  expect(writtenExpiry(typed)).toBe(day ?? typed);
});
