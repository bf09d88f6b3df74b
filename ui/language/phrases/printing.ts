/** Printers, receipts, labels, documents and files. */
export const printingPhrases: Readonly<Record<string, string>> = {
  'Barcode labels': 'Mga barcode label',
  // What the printer says
  'The Bluetooth printer module is unavailable in this Android build.':
    'Walang Bluetooth printing ang app na ito. I-install ang pinakabagong app.',
  'This device has no Bluetooth.': 'Walang Bluetooth ang device na ito.',
  'Turn on Bluetooth, then try again.': 'I-on ang Bluetooth, tapos subukan ulit.',
  'The printer cannot be reached. Turn it on and bring it closer, then try again.':
    'Hindi maabot ang printer. I-on ito at ilapit, tapos subukan ulit.',
  'The printer was switched off or went out of reach. Check it, then print again.':
    'Namatay o lumayo ang printer. I-check ito, tapos i-print ulit.',
  'The printer takes nothing more. Check its paper and cover, and what came out, before printing again.':
    'Ayaw nang tumanggap ng printer. I-check ang papel, ang takip at ang lumabas bago mag-print ulit.',
  'The printer is out of paper. Put in a new roll, then print again.':
    'Ubos na ang papel ng printer. Lagyan ng bagong rolyo, tapos i-print ulit.',
  'Bluetooth does not answer. Try again.': 'Hindi sumasagot ang Bluetooth. Subukan ulit.',
  'Bluetooth permission is required to find and connect the receipt printer.':
    'Payagan ang Bluetooth para mahanap at makonekta ang printer ng resibo.',
  'No paired thermal printer found. Pair the printer in Android Bluetooth settings first.':
    'Walang naka-pair na printer. I-pair muna ito sa Bluetooth settings ng Android.',
  'Receipt sent to {printer}.': 'Naipadala ang resibo sa {printer}.',
  'Drawer pulse sent to {printer}.': 'Pinabuksan ang drawer sa {printer}.',
  'Could not send to printer.': 'Hindi naipadala sa printer.',
  'Bluetooth print failed.': 'Hindi nakapag-print sa Bluetooth.',
  'Drawer pulse failed.': 'Hindi napabuksan ang drawer.',
  'Drawer pulse is not supported.': 'Hindi makakapagbukas ng drawer ang printer na ito.',
  'Drawer pulse sent.': 'Pinabuksan ang drawer.',
  'This browser cannot print.': 'Hindi makapag-print ang browser na ito.',
  'Browser print not available on this platform.': 'Walang browser printing dito.',
  'Bridge only available on web/PWA.': 'Sa web app lang gumagana ang bridge.',
  'The print bridge answers.': 'Sumasagot ang print bridge.',
  'Bridge not reachable.': 'Hindi maabot ang print bridge.',
  'Bridge timed out.': 'Hindi sumagot ang print bridge.',
  'Timed out.': 'Walang sumagot.',
  'Bridge error {status}': 'Error ng bridge: {status}',
  'No independent drawer controller is configured.': 'Walang nakalagay na hiwalay na drawer controller.',
  'Independent drawer controller opened the drawer.': 'Binuksan ng drawer controller ang drawer.',
  'Independent drawer controller timed out.': 'Hindi sumagot ang drawer controller.',
  'Independent drawer controller is not reachable.': 'Hindi maabot ang drawer controller.',
  'Drawer controller responded {status}.': 'Sagot ng drawer controller: {status}.',

  // Labels
  'Print barcode': 'I-print ang barcode',
  'Selected product': 'Napiling produkto',
  'Choose the loaded paper. Thermal labels print immediately.':
    'Piliin ang nakalagay na papel. Lalabas agad ang thermal label.',
  '{paper} · Print now': '{paper} · I-print na',
  'Close barcode print dialog': 'Isara ang pag-print ng barcode',
  'Select at least one product with a barcode or SKU.': 'Pumili ng produktong may barcode o SKU.',
  'Export at most 1,000 barcode labels at a time.': 'Hanggang 1,000 label lang sa isang export.',
  'Barcode {code} is too long for safe {paper} printing. Use a shorter internal code or 80mm paper.':
    'Masyadong mahaba ang barcode na {code} para sa {paper}. Gumamit ng mas maikling code o 80mm na papel.',
  'Code 128 supports standard letters, numbers, spaces, and punctuation only.':
    'Karaniwang letra, numero, espasyo at bantas lang ang puwede sa barcode.',

  // Documents
  'A4 preview · 2 copies': 'A4 preview · 2 kopya',
  'A4 portrait preview': 'A4 preview · patayo',
  'A4 landscape preview': 'A4 preview · pahiga',
  CSV: 'CSV',
  'Copies per A4 page': 'Kopya sa bawat A4',
  'Print / PDF': 'I-print / PDF',
  'More document actions': 'Iba pang magagawa sa dokumento',
  'Email / Share': 'I-email / I-share',
  'Image / Share': 'I-share bilang larawan',
  'Close document preview': 'Isara ang preview',
  'Search / add Customer ▾': 'Hanapin / idagdag ang customer ▾',
  'Sharing unavailable': 'Hindi ma-share',
  'Image unavailable': 'Walang larawan',
  'Edits not saved': 'Hindi na-save ang mga binago',
  'The picture is not ready yet. Try again in a moment.':
    'Hindi pa handa ang larawan. Subukan ulit maya-maya.',
  'There is nothing to put on this statement.': 'Walang mailalagay sa statement na ito.',
  'They owe more than your role shows. Ask the owner or a manager to print this.':
    'May iba pa silang utang na hindi mo nakikita. Ipa-print ito sa may-ari o manager.',
  'Share to Messenger': 'I-share sa Messenger',
  'Generate the document file before sharing it.': 'Gawin muna ang file bago i-share.',
  'The generated file is no longer on this device. Generate it again before sharing.':
    'Wala na sa device ang file. Gawin ulit ito bago i-share.',

  // Files
  'Excel workbook': 'Excel workbook',
  'Excel file ready for download or sharing.': 'Handa na ang Excel file. Puwede nang i-download o i-share.',
  'Could not export Excel.': 'Hindi nagawa ang Excel file.',
  'Could not export Excel: {reason}': 'Hindi nagawa ang Excel file: {reason}',
  'File sharing is not available on this device.': 'Hindi makapag-share ng file ang device na ito.',
};
