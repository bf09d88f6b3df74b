/** The time clock and the hours that it counts. */
export const attendancePhrases: Readonly<Record<string, string>> = {
  'Who is here, and since when': 'Sino ang nandito, at mula kailan',
  'Time clock': 'Time clock',
  Hours: 'Oras',
  'Who is here': 'Sino ang nandito',
  'Add your staff under Payroll: a name is enough.':
    'Idagdag ang mga tauhan sa Payroll: sapat na ang pangalan.',
  'Not in': 'Wala pa',
  'Went home': 'Umuwi na',
  'On break': 'Naka-break',
  'Clock in': 'Time in',
  'Clock out': 'Time out',
  'Start break': 'Mag-break',
  'End break': 'Tapos ang break',
  'In / Out': 'In / Out',
  'Type your PIN': 'I-type ang PIN mo',
  'This shift is over. See you next time!': 'Tapos na ang shift na ito. Ingat!',
  'This employee has no PIN yet. Scan their ID, or ask the manager to clock them in.':
    'Wala pang PIN ang empleyadong ito. I-scan ang ID niya, o ipa-time in sa manager.',
  'Attendance not saved': 'Hindi na-save ang attendance',
  '{name} clocked in at {time}.': 'Nag-time in si {name} nang {time}.',
  '{name} clocked out at {time}.': 'Nag-time out si {name} nang {time}.',
  '{name} started a break at {time}.': 'Nag-break si {name} nang {time}.',
  '{name} ended the break at {time}.': 'Bumalik mula sa break si {name} nang {time}.',
  '{name} is already clocked in.': 'Naka-time in na si {name}.',
  'Enter your PIN to clock in or out.': 'I-type ang PIN mo para mag-time in o mag-time out.',
  '{name} must clock in first.': 'Kailangan munang mag-time in ni {name}.',
  '{name} already completed this shift.': 'Tapos na ang shift ni {name}.',
  '{name} is on break. End the break before clocking out.':
    'Naka-break si {name}. Tapusin muna ang break bago mag-time out.',
  '{name} must be clocked in before recording a break.':
    'Kailangan munang naka-time in si {name} bago mag-break.',
  '{name} is already on break.': 'Naka-break na si {name}.',
  '{name} does not have an active break.': 'Hindi naka-break si {name}.',

  // With an ID
  'With an employee ID': 'Gamit ang employee ID',
  'Employee ID': 'Employee ID',
  'Scan or type the ID': 'I-scan o i-type ang ID',
  'Scan with the camera': 'I-scan gamit ang camera',
  'Attendance scan not saved': 'Hindi na-save ang pag-scan',
  'Scan the QR or type the employee ID shown on the card.': 'I-scan ang QR o i-type ang ID na nasa card.',
  'This employee ID is not assigned to the current branch.': 'Wala sa branch na ito ang employee ID.',
  'This short employee ID is duplicated. Ask the owner to assign a different employee number.':
    'May kapareho ang maikling ID na ito. Humingi ng ibang numero sa may-ari.',
  'This employee ID is inactive. Ask the owner to reactivate the employee.':
    'Hindi na aktibo ang employee ID na ito. Ipaayos sa may-ari.',
  'IDs scanned on this device': 'Mga ID na ini-scan sa device na ito',
  'Only near the business': 'Dapat malapit lang sa negosyo',
  'How near': 'Gaano kalapit',
  'Attendance is allowed within {radius} m of the branch. This device is about {distance} m away.':
    'Dapat nasa loob ng {radius} m mula sa branch. Mga {distance} m ang layo ng device na ito.',

  // The sheet
  Week: 'Linggo',
  Month: 'Buwan',
  Earlier: 'Mas maaga',
  Later: 'Mamaya',
  'Days worked': 'Araw na pumasok',
  Present: 'Pumasok',
  Late: 'Late',
  Absent: 'Absent',
  'Half-day': 'Half-day',
  'Paid Leave': 'Leave na may bayad',
  'Unpaid Leave': 'Leave na walang bayad',
  Overtime: 'Overtime',
  'Print or PDF': 'I-print o PDF',
  'The sheet was not exported': 'Hindi na-export ang listahan',
  'Please check': 'Pakitingnan',

  // Corrections
  'Change shift': 'Palitan ang shift',
  'Save shift': 'I-save ang shift',
  'Work shift was not saved.': 'Hindi na-save ang shift.',
  'Set the shift start, shift end, and at least one workday.':
    'Ilagay ang simula, tapos, at kahit isang araw ng trabaho.',
  'Save hours': 'I-save ang oras',
  'Attendance was not saved.': 'Hindi na-save ang attendance.',
  'Time in': 'Time in',
  'Time out': 'Time out',
  Why: 'Bakit',
  'Forgot to clock out…': 'Nakalimutang mag-time out…',
  'Manager/owner PIN': 'PIN ng manager/may-ari',
  'Enter the manager/owner PIN.': 'Ilagay ang PIN ng manager/may-ari.',
  'Past days are changed with the manager/owner PIN.':
    'Kailangan ang PIN ng manager/may-ari sa mga nakaraang araw.',
  'Set the manager/owner PIN in POS Settings first.':
    'Maglagay muna ng PIN ng manager/may-ari sa POS Settings.',
  'Incorrect manager/owner PIN.': 'Mali ang PIN ng manager/may-ari.',
  'Somebody else has to correct your own hours.': 'Iba ang dapat magtama ng sarili mong oras.',
  'Clocked in': 'Nag-time in',
  'Clocked out': 'Nag-time out',
  'Break began': 'Nag-break',
  'Break ended': 'Tapos ang break',
  Corrected: 'Itinama',
  "This device's clock was wrong.": 'Mali ang orasan ng device.',
  'Nobody knows where the ID was scanned.': 'Hindi tiyak kung saan ini-scan ang ID.',
  'Entered while the till was offline: only the till says when.':
    'Naitala habang offline ang device: ang device lang ang nagsasabi kung kailan.',
  'Sent through the login of {name}': 'Ipinadala gamit ang login ni {name}',
  'Clocked in twice, on two devices. Was the second one a time out?':
    'Dalawang beses nag-time in, sa dalawang device. Time out ba ang pangalawa?',
};
