/** The clinic: its visits, patients, and what doctors write. */
export const clinicPhrases: Readonly<Record<string, string>> = {
  'Patients and visits': 'Mga pasyente at bisita',
  'See patients and visits': 'Makita ang mga pasyente at bisita',
  'Book, move and cancel visits': 'Mag-book, maglipat at magkansela ng bisita',
  'Set hours, doctors and rooms': 'Itakda ang oras, mga doktor at silid',
  'See everybody’s patients': 'Makita ang mga pasyente ng lahat',
  'Read and write medical records': 'Basahin at isulat ang medical records',
  'Finalize results': 'I-finalize ang mga resulta',
};
