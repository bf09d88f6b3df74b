import { firstNameOf, initialsOf } from './peopleNames';

test.each([
  ['Nena Reyes', 'Nena', 'NR'],
  [' Aling  Nena ', 'Aling Nena', 'NE'],
  ['Ma. Cristina dela Cruz', 'Ma. Cristina', 'CC'],
  ['Kuya', 'Kuya', 'KU'],
  ['Dr. Jose P. Rizal', 'Dr. Jose', 'JR'],
  ['Nena 🛒', 'Nena', 'NE'],
  ['', undefined, '?'],
])('%j is spoken to as %j and drawn as %s', (name, first, letters) => {
  expect([firstNameOf(name), initialsOf(name)]).toEqual([first, letters]);
});
