import { mergeFields } from './mergeFields';
import { MERGE_CASES } from './testing/mergeCases';

test.each(MERGE_CASES)('merges %s', (_what, base, mine, theirs, merged) => {
  expect(mergeFields(base, mine, theirs)).toEqual(merged);
});
