/** What customers and suppliers open from the link or code of a paper. */
export const publicPaperPhrases: Readonly<Record<string, string>> = {
  'Link unavailable': 'Hindi mabuksan ang link',
  'This link has ended. Ask {business} for a new one.':
    'Tapos na ang bisa ng link na ito. Humingi ng bago sa {business}.',
  'Questions?': 'May tanong?',
  'Call {phone}': 'Tawagan: {phone}',
  'due {date}': 'bayaran hanggang {date}',

  // Quotations
  'Opening your quotation…': 'Binubuksan ang quotation mo…',
  'This quotation link is incomplete.': 'Kulang ang link ng quotation.',
  'This quotation link is unavailable or expired.': 'Hindi na gumagana ang link ng quotation.',
  'Quotation {number}': 'Quotation {number}',
  'Waiting for your answer': 'Hinihintay ang sagot mo',
  'No longer valid': 'Lampas na sa petsa',
  'Being revised': 'Binabago pa',
  '{date} · valid until {until}': '{date} · hanggang {until}',
  'Your answer': 'Ang sagot mo',
  'The team is told at once. Accepting takes no payment.':
    'Malalaman agad ng tindahan. Walang babayaran sa pagtanggap.',
  'Notes, or why you decline': 'Note, o bakit hindi tinatanggap',
  'Accept {amount}': 'Tanggapin · {amount}',
  'Decline quotation': 'Hindi ko tinatanggap',
  'Only this business sees your name and notes.': 'Ang tindahan lang ang makakakita ng pangalan at note mo.',
  'Enter your full name before accepting.': 'Ilagay muna ang buong pangalan mo.',
  'Tell the team why you are declining this quotation.': 'Isulat kung bakit hindi mo tinatanggap.',
  'This quotation was changed meanwhile. Please look at it again.':
    'Nabago ang quotation habang binabasa mo. Pakitingnan ulit.',
  'Your response could not be recorded.': 'Hindi naipadala ang sagot mo.',
  'Quotation accepted': 'Tinanggap ang quotation',
  'Quotation declined': 'Hindi tinanggap ang quotation',
  'Thank you. The team has your answer and will get in touch about the next steps.':
    'Salamat. Nasa tindahan na ang sagot mo at kokontakin ka nila.',
  'Thank you for telling us. The team has your answer.': 'Salamat sa pagsabi. Nasa tindahan na ang sagot mo.',

  // Statements
  'Opening Billing Statement…': 'Binubuksan ang statement…',
  'This Billing Statement link is incomplete.': 'Kulang ang link ng statement.',
  'This link is unavailable or expired.': 'Hindi na gumagana ang link.',
  'PREPARED FOR': 'PARA KAY',
  '{from} – {until} · due {due}': '{from} – {until} · bayaran hanggang {due}',
  '{from} – {until} · due upon receipt': '{from} – {until} · bayaran pagkatanggap',
  Charges: 'Mga singil',
  Credits: 'Mga bawas',
  Adjustments: 'Mga pagtatama',
  Closing: 'Balanse',
  // The part of a debt that is not late.
  current: 'hindi pa lampas',
  'PAYMENT SCHEDULE': 'ISKEDYUL NG BAYAD',
  'PAYMENT INSTRUCTIONS': 'PAANO MAGBAYAD',
  'Acknowledge receipt': 'Natanggap mo na ba?',
  'Acknowledgment confirms receipt of this Billing Statement. It does not collect a payment.':
    'Sinasabi mo lang na natanggap mo ang statement. Walang babayaran dito.',
  'Optional notes': 'Note (kung meron)',
  'Acknowledge Billing Statement': 'Natanggap ko na',
  'Recording…': 'Sine-save…',
  'Acknowledgment failed.': 'Hindi na-save.',
  'Billing Statement acknowledged': 'Salamat, natanggap mo na',
  'Your acknowledgment was securely recorded.': 'Nalaman na ito ng tindahan.',
  'This Billing Statement was acknowledged.': 'Nasabi mo na na natanggap mo ito.',

  // Bills
  'Opening secure bill…': 'Binubuksan ang bill…',
  'Bill unavailable': 'Hindi mabuksan ang bill',
  'This bill link is incomplete.': 'Kulang ang link ng bill.',
  'This bill link is unavailable or expired.': 'Hindi na gumagana ang link ng bill.',
  'Bill {number}': 'Bill {number}',
  SUPPLIER: 'SUPPLIER',
  'BILL DATE': 'PETSA NG BILL',
  'DUE DATE': 'BAYARAN HANGGANG',
  'ACCOUNT SUMMARY': 'BUOD',
  'Original amount': 'Buong halaga',
  'PAYMENT HISTORY': 'MGA BAYAD',
  'No payment has been recorded for this bill.': 'Wala pang bayad sa bill na ito.',
  'This read-only page contains supplier-facing bill totals only. Internal staff, device, audit, and accounting administration data are not exposed.':
    'Mababasa lang dito ang halaga at bayad ng bill. Walang ibang detalye ng negosyo ang makikita.',
};
