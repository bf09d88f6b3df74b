import {
  loadPlenboEquipmentPresets,
  loadPlenboHistoryPresets,
  loadPlenboPreparers,
  savePlenboEquipmentPreset,
  savePlenboHistoryPreset,
  savePlenboPreparer,
} from './quotationPresets';

test('what a branch saves again takes the place of the same before, and other branches see nothing of it', async () => {
  for (const name of ['Rosa Dela Cruz', 'Ben', ' rosa  dela cruz']) await savePlenboPreparer('main', name);
  expect(await loadPlenboPreparers('main')).toEqual(['rosa dela cruz', 'Ben']);
  for (const model of ['P-1', 'P-2']) {
    await savePlenboEquipmentPreset('main', { name: 'Pump', type: 'equipment', model });
  }
  expect(await loadPlenboEquipmentPresets('main')).toEqual([expect.objectContaining({ model: 'P-2' })]);
  expect([await loadPlenboPreparers('second'), await loadPlenboEquipmentPresets('second')]).toEqual([[], []]);
});

test('a history begins with the columns that were saved as default last', async () => {
  const columns = ['date', 'amount'] as const;
  for (const [name, isDefault] of [
    ['A', true],
    ['B', true],
    ['C', false],
  ] as const) {
    await savePlenboHistoryPreset('main', { name, columns, isDefault });
  }
  const saved = await loadPlenboHistoryPresets('main');
  expect(saved.map(({ name, isDefault }) => [name, isDefault])).toEqual([
    ['C', false],
    ['B', true],
    ['A', false],
  ]);
});
