import { sentThrough } from './sentThrough';

test('what a colleague has sent in the name of somebody who had left shows that it was them', () => {
  const [ana, ben] = [
    { id: 'ana', name: 'Ana' },
    { id: 'ben', name: 'Ben' },
  ];
  const shown = [ana, ben, { ...ana, handedInBy: ben }, { ...ana, handedInBy: ana }].map((sender) =>
    sentThrough(sender, 'ana'),
  );
  const byBen = 'Sent through the login of Ben';
  expect(shown).toEqual([undefined, byBen, byBen, undefined]);
});
