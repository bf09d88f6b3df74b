/** The chat with the support team. */
export const supportPhrases: Readonly<Record<string, string>> = {
  Support: 'Support',
  'Open support chat': 'Buksan ang chat sa support',
  'Open support chat, 1 unread message': 'Buksan ang chat sa support, 1 mensaheng di pa nabasa',
  'Open support chat, {count} unread messages': 'Buksan ang chat sa support, {count} mensaheng di pa nabasa',
  'Close support chat': 'Isara ang chat',
  'We answer here': 'Dito kami sumasagot',
  'Ask us anything. Guides are still to come.': 'Magtanong lang. Ginagawa pa ang mga gabay.',
  'Sign in to contact support.': 'Mag-login para makausap ang support.',
  'Sign in to chat with Zandoro support.': 'Mag-login para makausap ang support ng Zandoro.',
  'Support needs a business that is in the cloud: connect yours in Settings.':
    'Kailangang nasa cloud ang negosyo: ikonekta ito sa Settings.',
  'Support chat is available when Korvel is connected.': 'May chat kapag konektado ang Korvel.',
  'Write a message or attach a file before sending.': 'Sumulat muna o maglakip ng file.',
  'Attachments must be 10 MB or smaller.': 'Hanggang 10 MB lang ang file.',
  'Choose an image, PDF, Word, Excel, or text file.': 'Pumili ng larawan, PDF, Word, Excel, o text.',
  'Write a message': 'Sumulat ng mensahe',
  'Send message': 'Ipadala ang mensahe',
  'Attach a file': 'Maglakip ng file',
  'The file was not attached.': 'Hindi nailakip ang file.',
  'Message was not sent.': 'Hindi naipadala ang mensahe.',
  'Live support could not be opened.': 'Hindi mabuksan ang chat.',
  'Message saved temporarily. It will send when your connection returns.':
    'Naka-save muna ang mensahe. Ipapadala ito kapag may koneksyon na.',
  'Your request is saved and will send automatically when the connection returns.':
    'Naka-save ang tanong mo. Kusa itong ipapadala kapag may koneksyon na.',
  You: 'Ikaw',
  Read: 'Nabasa',
  'Failed · retrying': 'Hindi pa naipadala · susubukan ulit',
  'What can we help you with?': 'Ano ang maitutulong namin?',
  'This often helps:': 'Madalas na nakakatulong:',
  'Or write to a person. How can we reach you?': 'O sumulat sa tao. Paano ka namin makokontak?',
  'Enter a phone number or an email address.': 'Ilagay ang numero ng telepono o email.',
  'Add my approximate location': 'Idagdag kung saan ako',
  'Requesting location permission…': 'Humihingi ng pahintulot sa lokasyon…',
  'Location was not shared. You can continue without it.':
    'Hindi ibinahagi ang lokasyon. Puwedeng tumuloy nang wala ito.',
  'Location could not be detected. You can continue without it.':
    'Hindi nahanap ang lokasyon. Puwedeng tumuloy nang wala ito.',
  'Location added. Only this approximate support context will be sent.':
    'Naidagdag ang lokasyon. Ito lang ang ipapadala, hindi ang eksaktong lugar.',
  'Write to support': 'Sumulat sa support',
  'The printer does not print': 'Hindi nagpi-print ang printer',
  'Check that it is on and has paper.': 'Tingnan kung naka-on at may papel.',
  'Turn it off and on again, then print a test in Settings.':
    'Patayin at buksan ulit, saka mag-test print sa Settings.',
  'A sale or payment is wrong': 'Mali ang benta o bayad',
  'Open the receipt in Transactions: it can be voided or paid back there.':
    'Buksan ang resibo sa Mga transaksyon: doon ito puwedeng i-void o ibalik ang bayad.',
  'The stock is wrong': 'Mali ang stock',
  'Count the item in Stock Count: the count sets it right.':
    'Bilangin ito sa Stock Count: itatama iyon ng bilang.',
  'Somebody cannot log in': 'May hindi makapag-login',
  'The owner can give them a new PIN in Employees.':
    'Mabibigyan siya ng may-ari ng bagong PIN sa Mga empleyado.',
  'My devices show different things': 'Magkaiba ang nasa mga device ko',
  'Connect both to the internet and press the sync sign at the top.':
    'Ikonekta ang dalawa sa internet at pindutin ang sync sa itaas.',
  'Other concern': 'Iba pa',
  'Support has answered': 'Sumagot ang support',
  'Reminder Frequency': 'Mga araw ng paalala',
  'Choose the days on which Home and the notifications remind you.':
    'Piliin ang mga araw na magpapaalala ang Home at ang mga notification.',
  'Utang — before payment is due': 'Utang: bago ang bayaran',
  'Utang — after payment is overdue': 'Utang: kapag lampas na',
  'Bills — before payment is due': 'Mga bill: bago ang bayaran',
  'Bills — after payment is overdue': 'Mga bill: kapag lampas na',
  '2 weeks before': '2 linggo bago',
  '1 week before': '1 linggo bago',
  '3 days before': '3 araw bago',
  'Day before': '1 araw bago',
  '3 days overdue': '3 araw nang lampas',
  '1 week overdue': '1 linggong lampas',
  '2 weeks overdue': '2 linggong lampas',
  '1 month overdue': '1 buwang lampas',
  'Choose reminder days': 'Pumili ng mga araw',
  'Save Reminder Frequency': 'I-save ang mga araw',
  'Reminder schedule saved. Dashboard headlines and notifications will follow these selections.':
    'Na-save ang mga araw ng paalala. Susundin ito ng Home at ng mga notification.',
  'Support conversation': 'Usapan sa support',
  'New reply from Zandoro': 'May sagot ang Zandoro',
};
