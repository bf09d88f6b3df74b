/** The clinic: its visits, patients, and what doctors write. */
export const clinicPhrases: Readonly<Record<string, string>> = {
  service: 'serbisyo',
  'Patients and visits': 'Mga pasyente at bisita',
  'See patients and visits': 'Makita ang mga pasyente at bisita',
  'Book, move and cancel visits': 'Mag-book, maglipat at magkansela ng bisita',
  'Set hours, doctors and rooms': 'Itakda ang oras, mga doktor at silid',
  'See everybody’s patients': 'Makita ang mga pasyente ng lahat',
  'Read and write medical records': 'Basahin at isulat ang medical records',
  'Finalize results': 'I-finalize ang mga resulta',
  '{name} has been a patient here, and their records have to stay. Archive them instead.':
    'Naging pasyente rito si {name}, at kailangang manatili ang records niya. I-archive na lang siya.',

  'Patient and at least one service are required.': 'Kailangan ang pasyente at kahit isang serbisyo.',
  'Choose an appointment date.': 'Pumili ng petsa ng appointment.',
  'Choose a valid start and end time.': 'Pumili ng tamang oras ng simula at tapos.',
  'That provider/time slot already has an appointment.': 'May appointment na sa doktor at oras na iyan.',
  'That provider is unavailable during a blocked time. Choose another time or provider.':
    'Naka-block ang oras na iyan. Pumili ng ibang oras o doktor.',
  'A selected room or resource is already reserved at this time.':
    'May gumagamit na ng napiling silid o gamit sa oras na ito.',
  '{name} is not available on that day and time. Choose another provider or schedule.':
    'Wala si {name} sa araw at oras na iyan. Pumili ng ibang doktor o iskedyul.',
  'Appointment not found.': 'Hindi makita ang appointment.',
  'Closing time must be after opening time.': 'Dapat mas huli ang pagsara kaysa pagbukas.',
  'Choose a valid blocked date and time range.': 'Pumili ng tamang petsa at oras na iba-block.',
  'Resource name is required.': 'Kailangan ang pangalan ng silid o gamit.',
  'Patient and service are required for the waitlist.':
    'Kailangan ang pasyente at serbisyo para sa waitlist.',
  'Patient, service, and requested date are required.':
    'Kailangan ang pasyente, serbisyo at hinihiling na petsa.',
  'Booking request not found.': 'Hindi makita ang booking request.',

  'Is it one of them? A child may have its mother’s number.':
    'Isa ba sa kanila? Puwedeng numero ng nanay ang gamit ng anak.',
  'No, somebody else': 'Hindi, ibang tao',
  'Patient name is required.': 'Kailangan ang pangalan ng pasyente.',
  'Provider name is required.': 'Kailangan ang pangalan ng doktor.',
  'Enter a valid service price.': 'Maglagay ng tamang presyo ng serbisyo.',
  'This visit is no longer open.': 'Sarado na ang bisitang ito.',
  'This visit is paid already.': 'Bayad na ang bisitang ito.',
  'Somebody else has changed this visit meanwhile. Look at it again.':
    'May nagbago na ng bisitang ito. Tingnan ulit.',
  '{name} is paid already. Take it back by its receipt, or add the other service beside it.':
    'Bayad na ang {name}. Bawiin ito sa resibo, o idagdag ang ibang serbisyo.',
  'Visit not loaded': 'Hindi nabuksan ang bisita',

  'Medication, dosage, and frequency are required.': 'Kailangan ang gamot, dosis at dalas.',
  '{field} is required.': 'Kailangan ang {field}.',
  'Template name is required.': 'Kailangan ang pangalan ng template.',
  'Choose a JPEG, PNG, HEIC, PDF, DOC, or DOCX file.': 'Pumili ng JPEG, PNG, HEIC, PDF, DOC o DOCX na file.',
  'The file must be 20 MB or smaller.': 'Dapat 20 MB o mas maliit ang file.',
  'Your account password did not match this device’s verified login.':
    'Hindi tugma ang password mo sa naka-login sa device na ito.',
  'Configure the Owner PIN in Settings before exporting patient records.':
    'Itakda muna ang PIN ng may-ari sa Settings bago mag-export ng records ng pasyente.',
  'Manager approval failed.': 'Hindi naaprubahan ng manager.',
  'The document file was not generated. Create it again before emailing.':
    'Hindi nagawa ang dokumento. Gawin ulit bago i-email.',
  'The generated document file is no longer on this device. Create it again before emailing.':
    'Wala na sa device na ito ang dokumento. Gawin ulit bago i-email.',
  'Add a phone number to the patient first.': 'Ilagay muna ang numero ng pasyente.',
  'Connect the clinic Google account first.': 'Ikonekta muna ang Google account ng klinika.',
  'Google sign-in needs to be renewed.': 'Kailangang mag-sign in ulit sa Google.',
  'Some appointments remain safely queued for the next sync.':
    'May ilang appointment na naghihintay pa sa susunod na sync.',
  Calendar: 'Kalendaryo',
};
