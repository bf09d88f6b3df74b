/*
 * Checks how the opener shares turns between reads, using connections that declare that they
 * answer in order. The first test holds back every answer, so that each batch of questions shows
 * what was asked without waiting. The second refuses one turn and looks at who is told.
 */
import { createDatabaseOpener } from './sqlDatabase';

/** A database far away: it answers one question after the other, each when it is told to. */
function openFarDatabase() {
  const asked: Array<{ sql: string; answer: () => void }> = [];
  const ask = (sql: string) =>
    new Promise<never[]>((resolve) => {
      asked.push({ sql, answer: () => resolve([]) });
    });
  const open = createDatabaseOpener(async () => ({
    isInTurn: true,
    all: ask,
    run: async (sql) => {
      await ask(sql);
      return { changes: 0 };
    },
    script: async () => undefined,
    runMany: async () => undefined,
    close: async () => undefined,
  }));
  return {
    open,
    /** Answers all that it has been asked by now. */
    async answer() {
      // Lets all promise callbacks that are due run first, so that whatever the last answers set
      // off has been asked by now.
      await new Promise(setImmediate);
      // Emptied before answering: questions that follow from these answers belong to the next
      // round.
      const now = asked.splice(0);
      for (const { answer } of now) answer();
      return now.map(({ sql }) => sql);
    },
  };
}

test('reads that wait together are asked together, and none of them overtakes a write or looks into a transaction', async () => {
  const far = openFarDatabase();
  const file = await far.open('shop.db');
  const all = Promise.all([
    file.all('first'),
    file.all('second'),
    file.run('write'),
    file.first('third'),
    file.transaction((sql) => sql.all('inside')),
    file.all('fourth'),
    file.all('fifth'),
  ]);
  const rounds: string[][] = [];
  // An empty round ends the loop, as nothing is left to ask.
  for (let round = await far.answer(); round.length > 0; round = await far.answer()) rounds.push(round);
  await all;
  // "third" can't join the first two reads, because the write between them closed their round. The
  // transaction does the same to "fourth", which opens a new round that "fifth" joins.
  expect(rounds).toEqual([
    ['first', 'second'],
    ['write'],
    ['third'],
    ['BEGIN IMMEDIATE'],
    ['inside'],
    ['COMMIT'],
    ['fourth', 'fifth'],
  ]);
});

test('reads that wait together all hear when their turn does not come, and the next ones are asked anew', async () => {
  const exclusively = jest.fn((work: () => Promise<unknown>) => work());
  // Only the first turn is refused. Both early reads share it and fail together, while "third"
  // gets a turn of its own.
  exclusively.mockRejectedValueOnce(new Error('No lock'));
  const open = createDatabaseOpener(async () => ({
    isInTurn: true,
    all: async () => [],
    run: async () => ({ changes: 0 }),
    script: async () => undefined,
    runMany: async () => undefined,
    close: async () => undefined,
    exclusively: exclusively as <T>(work: () => Promise<T>) => Promise<T>,
  }));
  const file = await open('shop.db');
  const answers = await Promise.allSettled([file.all('first'), file.all('second')]);
  expect(answers.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await file.all('third')).toEqual([]);
});
