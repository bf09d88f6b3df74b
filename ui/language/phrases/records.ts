/** What the lists and forms of simple records say. */
export const recordPhrases: Readonly<Record<string, string>> = {
  'Delete this?': 'Burahin ito?',
  'Enter a number.': 'Maglagay ng numero.',
  'Enter an amount like 5 or 12.50.': 'Maglagay ng halaga gaya ng 5 o 12.50.',
  'It will be gone on all devices.': 'Mawawala ito sa lahat ng device.',
  'Please try again.': 'Subukan ulit.',
  'This was deleted on another device.': 'Nabura na ito sa ibang device.',
  'This was not deleted.': 'Hindi ito nabura.',
};
