import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { lessonsOn } from './lessonsOn';
import { getVerticalLearnModules } from './verticalCatalogue';

const cases: ReadonlyArray<[BusinessVerticalId, string[]]> = [
  ['retail', ['pos-first-sale', 'inv-add', 'pos-stock-deduction', 'inv-po', 'cx-add']],
  ['hardware', ['pos-first-sale', 'hardware-order', 'inv-po']],
  ['clinic', ['clinic-patient-record', 'clinic-appointment', 'clinic-service-provider']],
  ['laundry', ['laundry-intake', 'laundry-customer-pass']],
];

test.each(cases)('a %s learns first what it lives by', (vertical, ids) => {
  const lessons = lessonsOn(editionOf(vertical), getVerticalLearnModules(vertical));
  expect(lessons.map(({ tutorial }) => tutorial.id)).toEqual(ids);
});
