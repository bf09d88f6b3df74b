/** A gym's door: who may come in, and what they have. */
export const gymPhrases: Readonly<Record<string, string>> = {
  'Member cards': 'Mga card ng miyembro',
  'Cards that members show at the counter have a list and a term of their own.':
    'May sariling listahan at bisa ang mga card na ipinapakita ng miyembro sa counter.',
  'Who may come in, and until when, stands in a list of its own.':
    'Nasa ibang listahan kung sino ang puwedeng pumasok, at hanggang kailan.',
  'Memberships, class packs, trainer sessions, freezes, and renewals':
    'Membership, class pack, trainer session, pag-freeze at pag-renew',
  'Name, number or card': 'Pangalan, numero o card',
  'Who is at the door?': 'Sino ang nasa pinto?',
  'Scan their card, type a few letters of their name, or choose them in the list.':
    'I-scan ang card, i-type ang simula ng pangalan, o piliin sa listahan.',
  '1 more result': '1 pang resulta',
  '{count} more results': '{count} pang resulta',
  'Nobody here has this card.': 'Walang may ganitong card dito.',
  'Nobody here by that name or number.': 'Walang ganyang pangalan o numero dito.',
  '{name} has no membership or class pack yet.': 'Wala pang membership o class pack si {name}.',
  'Active entitlements': 'Aktibo',
  'Frozen memberships': 'Naka-freeze',
  'Class packs': 'Class pack',
  'No member entitlements yet.': 'Wala pang member na may kuha.',
  'Tap + to add a membership, class pack, or trainer-session package.':
    'Pindutin ang + para magdagdag ng membership, class pack o trainer session.',
  // What members have
  membership: 'membership',
  'class pack': 'class pack',
  'trainer session': 'trainer session',
  Frozen: 'Naka-freeze',
  'Not started': 'Hindi pa simula',
  'Paid ahead': 'Bayad na ang susunod',
  'No uses left': 'Ubos na',
  'uses left': 'natitirang gamit',
  '1 use left': '1 gamit na lang',
  '{count} uses left': '{count} gamit pa',
  '{count} too many': 'Sobra ng {count}',
  'No expiry': 'Walang expiry',
  'From {date}': 'Simula {date}',
  'Expired {date}': 'Nag-expire {date}',
  'Last day today': 'Huling araw ngayon',
  '{days} days left': '{days} araw pa',
  'Choose who the plan is for: the door asks for them.':
    'Piliin kung para kanino ang plan: hahanapin sila sa pinto.',
  // At the door
  'Check in': 'I-check in',
  'Check in again': 'I-check in ulit',
  'Checked in at {time}': 'Pumasok nang {time}',
  'Let in': 'Payagan pa rin',
  'Let in all the same': 'Pinapasok pa rin',
  'Given without a sale': 'Ibinigay nang walang benta',
  'Renewed without a sale': 'Ni-renew nang walang benta',
  Renew: 'I-renew',
  Freeze: 'I-freeze',
  Resume: 'Ituloy',
  'Not checked in': 'Hindi napapasok',
  'Not changed': 'Hindi nabago',
  'Not renewed': 'Hindi na-renew',
  'This membership was cancelled.': 'Kinansela ang membership na ito.',
  'This membership is frozen.': 'Naka-freeze ang membership na ito.',
  'This membership has not started yet.': 'Hindi pa nagsisimula ang membership na ito.',
  'This membership has expired.': 'Expired na ang membership na ito.',
  'This class pack has no remaining uses.': 'Ubos na ang gamit ng class pack na ito.',
  'Membership or class pack was not found.': 'Hindi nakita ang membership o class pack.',
  '{name} has come in today already': 'Nakapasok na si {name} ngayong araw',
  'Once more takes another use.': 'Isa pang gamit ang mababawas.',
  'Let {name} in all the same?': 'Papasukin pa rin si {name}?',
  'Only the owner can let them in': 'May-ari lang ang makakapagpapasok',
  'For staff, the owner sets a PIN under Roles → Cashier View.':
    'Para sa staff, magtakda ang may-ari ng PIN sa Mga role → Cashier View.',
  'Enter the Owner PIN to let {name} in.': 'Ilagay ang Owner PIN para papasukin si {name}.',
  'Freeze what {name} has?': 'I-freeze ang kuha ni {name}?',
  'Resume what {name} has?': 'Ituloy ang kuha ni {name}?',
  'Until it is resumed, it opens no door. It still ends on its day.':
    'Hangga’t hindi itinutuloy, hindi siya makakapasok. Matatapos pa rin ito sa dating petsa.',
  'Somebody else has renewed this meanwhile. Look at it again.':
    'May nag-renew na nito habang bukas ito rito. Tingnan ulit.',
  'This membership is changed where it was sold, under Membership.':
    'Binabago ang membership na ito kung saan ito ibinenta, sa Membership.',
  'Photo of {name}': 'Litrato ni {name}',
  'Allow camera access to take a photo of the member.':
    'Payagan ang camera para makunan ng litrato ang member.',
  // What a service gives
  'What the member gets': 'Ano ang makukuha ng member',
  'Class pack': 'Class pack',
  'Trainer sessions': 'Trainer session',
  'No entry': 'Walang pasok',
  'It starts right away, or once the member’s last one for the same is over.':
    'Magsisimula agad, o kapag tapos na ang huling ganito ng member.',
  'Good for': 'Para sa',
  'The whole gym': 'Buong gym',
  'e.g. Boxing': 'hal. Boxing',
  'For a locker, a fee or a single class: the door does not ask for it.':
    'Para sa locker, fee o isang class lang: hindi ito hinahanap sa pinto.',
  Lasts: 'Tagal',
  Weeks: 'Mga linggo',
  Months: 'Mga buwan',
  Quarters: 'Mga quarter',
  Years: 'Mga taon',
  'Until it is used up': 'Hanggang maubos',
  'How many': 'Ilan',
  'No limit': 'Walang limit',
  'Taken from its name. Is this right?': 'Kinuha sa pangalan nito. Tama ba?',
  'Yes, it is right': 'Oo, tama',
  'Enter a whole number of 1 or more.': 'Maglagay ng buong numero na 1 pataas.',
  'Enter the uses, or how long it lasts.': 'Ilagay kung ilang gamit, o kung gaano katagal.',
  // Who came in
  'Came in': 'Pumasok',
  'Nobody has checked in yet.': 'Wala pang nag-check in.',
  'Members check in at the door, under “Members & Entitlements”.':
    'Sa pinto nagche-check in ang mga member, sa “Mga member at benepisyo”.',
  // Forms
  'No money is taken here. Sell a paid plan at the POS: it opens the door by itself.':
    'Walang bayad na tinatanggap dito. Ibenta sa POS ang binabayarang plan: kusa itong magbubukas ng pinto.',
  'Add membership or class pack': 'Magdagdag ng membership o class pack',
  'Add member entitlement': 'Magdagdag ng kuha ng member',
  'Memberships, class packs, and trainer sessions stay separate from merchandise stock.':
    'Hiwalay sa stock ng paninda ang membership, class pack at trainer session.',
  'Add entitlement': 'Idagdag',
  'Member name *': 'Pangalan ng member *',
  'Entitlement type': 'Uri',
  'Choose entitlement type': 'Pumili ng uri',
  'Plan / package *': 'Plan / package *',
  'e.g. Monthly Unlimited': 'hal. Monthly Unlimited',
  'Included uses': 'Kasamang gamit',
  'More uses': 'Dagdag na gamit',
  Starts: 'Simula',
  'Enter the plan or package.': 'Ilagay ang plan o package.',
  'Member and plan names are required.': 'Kailangan ang pangalan ng member at ng plan.',
  'It ends before it starts.': 'Natatapos ito bago magsimula.',
  'Choose a day that is still to come.': 'Pumili ng araw na darating pa.',
  // Home
  '{name} came in more often than they had paid for': 'Mas madalas pumasok si {name} kaysa sa binayaran',
  '{count} members came in more often than they had paid for':
    '{count} member ang pumasok nang higit sa binayaran',
  'Two doors let them in while they were apart. Renew what they have, and it is settled.':
    'Pinapasok sila ng dalawang pinto habang walang koneksyon. I-renew ang kuha nila para maayos.',
};
