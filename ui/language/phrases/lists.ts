/** Lists of records, whatever they hold, and forms. */
export const listPhrases: Readonly<Record<string, string>> = {
  'Total: {count}': 'Total: {count}',
  'Selected: {count}': 'Napili: {count}',
  Select: 'Piliin',
  'Select all': 'Piliin lahat',
  'Clear search': 'Burahin ang hinahanap',
  'Could not select all of them. Try again.': 'Hindi napili ang lahat. Subukan ulit.',
  'This list could not be read.': 'Hindi mabuksan ang listahan.',
  'What you see may be older.': 'Baka luma na ang nakikita mo.',
  'Your records are still on this device.': 'Nasa device na ito pa rin ang mga record mo.',

  // Forms
  'This was not saved.': 'Hindi ito na-save.',
  'Leave without saving?': 'Umalis nang hindi nagse-save?',
  'What you have changed here will be lost.': 'Mawawala ang mga binago mo rito.',
  Leave: 'Umalis',
  Stay: 'Huwag muna',

  // Files of a list
  'Preparing the file…': 'Inihahanda ang file…',
  'Preparing the file… {percent}%': 'Inihahanda ang file… {percent}%',
  'Could not export CSV.': 'Hindi nagawa ang CSV.',
  'Could not export CSV: {reason}': 'Hindi nagawa ang CSV: {reason}',
  'Could not export PDF.': 'Hindi nagawa ang PDF.',
  'Could not export PDF: {reason}': 'Hindi nagawa ang PDF: {reason}',
  SELECT: 'PILIIN',
  UNSELECT: 'ALISIN',
  MORE: 'BUKSAN',
};
