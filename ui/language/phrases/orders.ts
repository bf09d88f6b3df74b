/** Orders at the till: what guests choose, open bills, the kitchen, orders for another day. */
export const orderPhrases: Readonly<Record<string, string>> = {
  'Open order': 'Bukas na order',
  Options: 'Mga pagpipilian',
  'Choose the size and add-ons.': 'Pumili ng laki, dagdag, o pagbabago.',
  'up to {count}': 'hanggang {count}',
  'Add to cart · {amount}': 'Idagdag · {amount}',
  required: 'kailangan',
  optional: 'opsyonal',
  // Open bills and the kitchen
  'Open bills': 'Mga bukas na bill',
  'Open bills ({count})': 'Bukas na bill ({count})',
  'Table {table} ({count})': 'Mesa {table} ({count})',
  'Table {table}, open bill': 'Mesa {table}, may bukas na bill',
  'Table {table} has an open bill of {amount}': 'May bukas na bill ang mesa {table}: {amount}',
  'Add this to it, or open a bill of its own for other guests at the same table.':
    'Idagdag ito roon, o buksan ng sariling bill kung ibang customer ang nasa parehong mesa.',
  'If you add it, choose the discount for their card again when they pay.':
    'Kung idadagdag mo, piliin ulit ang discount ng card nila kapag nagbayad sila.',
  'If you add it, the {amount} off this order ends: that bill has a discount of its own.':
    'Kung idadagdag mo, mawawala ang bawas na {amount} sa order na ito: may sariling discount ang bill na iyon.',
  'Both bills stay open at this table: have both paid before the guests leave.':
    'Dalawang bill ang bukas sa mesang ito: siguruhing bayad ang dalawa bago umalis ang mga customer.',
  'Add to it': 'Idagdag doon',
  'Dishes of {name}': 'Mga putahe ng {name}',
  'Tap a dish to cancel it.': 'Pindutin ang putahe para kanselahin.',
  'Others have an open bill there.': 'May bukas na bill doon ang ibang customer.',
  'The kitchen has yet to get this order.': 'Wala pa sa kusina ang order na ito.',
  '{amount} is still owed. Take the payment first.': 'May {amount} pang kulang. Kunin muna ang bayad.',
  'A bill of its own': 'Sariling bill',
  'Keep two bills': 'Dalawang bill',
  'Send to kitchen': 'Ipadala sa kusina',
  Ordered: 'Na-order na',
  'Keep the bill open': 'Iwanang bukas ang bill',
  'In the kitchen': 'Nasa kusina na',
  'Not sent yet': 'Di pa naipadala',
  'Being prepared': 'Niluluto na',
  'Ready to serve': 'Puwede nang ihain',
  Served: 'Naihain na',
  'Sent to kitchen and saved': 'Naipadala sa kusina at na-save',
  'It stays open under Open bills until it is paid.':
    'Mananatili ito sa Mga bukas na bill hanggang mabayaran.',
  'Print order slip': 'I-print ang order slip',
  'Order slip was not printed': 'Hindi na-print ang order slip',
  'Pair a printer in Accessories and try again.': 'Magkonekta ng printer sa Accessories, tapos subukan ulit.',
  'Order was not saved': 'Hindi na-save ang order',
  'Let guests pay as they order': 'Pabayarin pagka-order',
  'Let guests pay in the end': 'Pabayarin pagkatapos kumain',
  'Cancel this dish': 'Kanselahin ito',
  'Cancel a dish': 'Magkansela ng putahe',
  'Cancel {name}': 'Kanselahin: {name}',
  'The kitchen has this already.': 'Nasa kusina na ito.',
  'This bill is closed': 'Sarado na ang bill na ito',
  'This bill has changed': 'Nagbago ang bill na ito',
  'It comes to {now} now, and not to {before}: another device has worked on it.':
    '{now} na ito ngayon, at hindi {before}: may nagbago nito sa ibang device.',
  'It was paid or cancelled on another device.': 'Nabayaran o nakansela na ito sa ibang device.',
  'It was paid or cancelled on another device. What you had not sent yet is a new order now.':
    'Nabayaran o nakansela na ito sa ibang device. Bagong order na ang hindi mo pa naipapadala.',
  'Another device has added to this bill. Look at the cart again, then charge it.':
    'May idinagdag ang ibang device sa bill na ito. Tingnan ulit ang cart bago singilin.',
  'Another device has gone on with this bill: it was paid, cancelled or sent to the kitchen. Look at the cart again.':
    'May iba nang device na nagtuloy sa bill na ito: nabayaran, kinansela o naipadala na sa kusina. Tingnan ulit ang cart.',
  'Open order was not found.': 'Hindi makita ang bukas na order.',
  'Order line was not found.': 'Hindi makita ang putaheng ito sa order.',
  'Add at least one item before creating an order.': 'Maglagay muna ng kahit isang item.',
  'Cancelled orders cannot be edited.': 'Hindi na mababago ang nakanselang order.',
  'Order is already cancelled.': 'Nakansela na ang order.',
  'This order was cancelled on another POS.': 'Nakansela na ang order na ito sa ibang POS.',
  'This order was already paid on another POS.': 'Nabayaran na ang order na ito sa ibang POS.',
  'Paid orders must be voided from Transactions so the payment is reversed safely.':
    'Sa “Mga transaksyon” i-void ang bayad na order, para maibalik nang tama ang bayad.',
  'Order changed on another POS (expected revision {expected}, found {actual}).':
    'Nabago ang order sa ibang POS (inaasahang rebisyon {expected}, nakita ang {actual}).',
  'This order is actively being edited on another POS.': 'May nagbabago ng order na ito sa ibang POS.',
  '{name} was already sent. Quantity reductions conflict and require line cancellation with manager approval.':
    'Naipadala na ang {name}. Para bawasan ito, kanselahin ang putahe nang may pahintulot ng manager.',
  'Preparation ticket was not found.': 'Hindi makita ang ticket ng kusina.',
  'Voided kitchen tickets can only be archived, not restarted.':
    'Ang na-void na ticket ng kusina ay itatabi na lang, hindi na masisimulan ulit.',
  'Completed kitchen ticket was not found.': 'Hindi makita ang natapos na ticket ng kusina.',
  'Choose at least one item that has not already been recalled.':
    'Pumili ng kahit isang putahe na hindi pa naibabalik.',
  '{name} is sold out.': 'Ubos na ang {name}.',
  'Sold out today': 'Ubos na ngayong araw',
  '{name}: {available} of {required} {unit}.': '{name}: {available} sa {required} {unit}.',
  'Restock or change the order.': 'Magdagdag ng stock o baguhin ang order.',
  'Restock, change the order, or ask a manager for an override.':
    'Magdagdag ng stock, baguhin ang order, o humingi ng pahintulot sa manager.',
  'Open bill was not sent': 'Hindi naipadala ang bukas na bill',
  '{name} needs {quantity} prepared serving(s). Start or replenish a production batch first.':
    'Kailangan ng {name} ng {quantity} nakahandang serving. Magsimula o magdagdag muna ng batch.',
  'A manager override reason is required for negative-stock preparation.':
    'Kailangan ng dahilan ng manager para maghanda nang kulang ang stock.',
  'Cancelled orders cannot be sent to the kitchen.': 'Hindi na maipapadala sa kusina ang nakanselang order.',
  'This order has no active items to send.': 'Walang maipapadalang putahe ang order na ito.',
  'Enter the client, event date, pax, and price per pax.':
    'Ilagay ang kliyente, petsa ng okasyon, bilang ng bisita, at presyo bawat bisita.',
  'Closed catering bookings cannot be edited.': 'Hindi na mababago ang saradong catering booking.',
  'The revised total cannot be below payments already received.':
    'Hindi puwedeng mas mababa ang bagong total sa nabayaran na.',
  'Payment must be greater than zero and cannot exceed the booking balance.':
    'Dapat higit sa zero ang bayad, at hindi lampas sa balanse ng booking.',
  'Enter a void reason.': 'Ilagay ang dahilan ng pag-void.',
  // The words of each trade
  'The menu is empty': 'Wala pang laman ang menu',
  'No services or products yet': 'Wala pang serbisyo o produkto',
  'Nothing found': 'Walang nakita',
  'Service note': 'Tala sa serbisyo',
  'Customer request / service note': 'Hiling ng customer / tala sa serbisyo',
  'Request or note for this service': 'Hiling o tala para sa serbisyong ito',
  // What the kitchen was told
  'Order history': 'Mga nakaraang order',
  'No orders yet': 'Wala pang order',
  'Items: {count}': 'Bilang: {count}',
  'Print the slip of {number}': 'I-print ang slip ng {number}',
  Complete: 'Tapos na',
  Preparing: 'Niluluto',
  Counter: 'Counter',
  'Add technician': 'Idagdag ang technician',
  'New technician': 'Bagong technician',
  'Search technicians': 'Hanapin ang technician',
  'Search or add technician': 'Hanapin o idagdag ang technician',
  'Nobody here is called "{text}".': 'Walang may pangalang "{text}" dito.',
  'Technician could not be added.': 'Hindi naidagdag ang technician.',
  "Enter the technician's name.": 'Ilagay ang pangalan ng technician.',
  // Building jobs
  'Choose what to change first.': 'Piliin muna kung ano ang babaguhin.',
  Project: 'Proyekto',
  'Quick payment status filters': 'Mabilis na pagpili ayon sa bayad',
  'Search or add project…': 'Maghanap o magdagdag',
  '+ Add “{name}”': '+ Idagdag ang “{name}”',
  'Adding…': 'Idinadagdag…',
  'Project not saved': 'Hindi na-save ang proyekto',
  'Enter a project name.': 'Ilagay ang pangalan ng proyekto.',
  // Orders for another day
  'Take an advance order': 'Kumuha ng advance order',
  'Advance Orders': 'Mga advance order',
  'No advance orders.': 'Walang advance order.',
  'No order was handed over yet.': 'Wala pang naibigay na order.',
  'No order was voided.': 'Walang na-void na order.',
  'What customers order for another day is listed here.':
    'Dito nakalista ang order ng mga customer para sa ibang araw.',
  'Advance order: for another day': 'Advance order: para sa ibang araw',
  'Back to selling': 'Balik sa pagbebenta',
  'Advance order · {amount}': 'Advance order · {amount}',
  'Advance Order Details': 'Detalye ng advance order',
  'Order total: {amount}': 'Kabuuan ng order: {amount}',
  'Take deposit of {amount}': 'Kunin ang paunang bayad na {amount}',
  'Log Advance Order': 'I-save ang advance order',
  'Pickup / delivery date': 'Petsa ng pickup o delivery',
  'Pickup / delivery time': 'Oras ng pickup o delivery',
  'Kitchen prep date': 'Petsa ng pagluluto',
  'Kitchen prep time': 'Oras ng pagluluto',
  'Kitchen prep defaults to one hour before pickup or delivery and can be changed.':
    'Isang oras bago ang pickup o delivery ito mapupunta sa kusina. Puwede itong baguhin.',
  'Take-out / Pickup': 'Take-out / Pickup',
  'Deposit amount': 'Paunang bayad',
  'Edit order': 'Baguhin ang order',
  'Hand over': 'Iabot na',
  'Choose the customer receiving this advance order.': 'Piliin ang customer na kukuha ng order.',
  'Choose today or a future fulfillment date.': 'Pumili ng petsang ngayon o sa susunod pa.',
  'Enter a valid kitchen prep time that is on or before the pickup / delivery time.':
    'Dapat hindi lalampas sa oras ng pickup o delivery ang oras ng pagluluto.',
  'Deposit cannot exceed the order total.':
    'Hindi puwedeng mas malaki ang paunang bayad sa kabuuan ng order.',
  'Delivery address is required.': 'Kailangan ang address ng delivery.',
  'Attach a customer before saving an advance order.':
    'Pumili muna ng customer bago i-save ang advance order.',
  'Advance order updated': 'Nabago na ang advance order',
  '{number} is now revision {revision}. What was paid stays paid; balance: {amount}.':
    'Ika-{revision} bersyon na ng {number}. Bayad pa rin ang nabayaran na; natitira: {amount}.',
  'Advance order was not saved': 'Hindi na-save ang advance order',
  'Closed or released advance orders cannot be edited. Use a return or a new order.':
    'Hindi na mababago ang tapos na o naibigay nang advance order. Gumawa ng return o bagong order.',
  'The new total cannot be below the {amount} that was paid already.':
    'Hindi puwedeng mas mababa ang bagong kabuuan sa nabayaran nang {amount}.',
  'This advance order was closed on another device.': 'Naisara na ang advance order na ito sa ibang device.',
  'This advance order was handed over. Void its sale instead.':
    'Naibigay na ang advance order na ito. I-void na lang ang benta nito.',
  'The deposit is still here': 'Nandito pa ang paunang bayad',
  'Advance order not loaded': 'Hindi nabuksan ang advance order',
  'This advance order is no longer available.': 'Wala na ang advance order na ito.',
  'Open bill not loaded': 'Hindi nabuksan ang bill',
  'This open bill is no longer available.': 'Wala na ang bukas na bill na ito.',
  'Choose when the order has to be ready.': 'Piliin kung kailan kailangan ang order.',
  'Enter a cancellation reason.': 'Ilagay ang dahilan ng pagkansela.',
  '{amount} more was paid ahead than this costs. Void the receipt of the deposit, then open the order again.':
    'Sobra ng {amount} ang paunang bayad. I-void ang resibo ng deposito, saka buksan ulit ang order.',
  'This receipt took no money: there is nothing to void.':
    'Walang kinuhang pera ang resibong ito: walang iva-void.',
  'This order was handed over. Void that sale first, or refund what came back.':
    'Naibigay na ang order na ito. I-void muna ang bentang iyon, o i-refund ang isinauli.',
  'What was paid ahead has changed. Open this order again, then charge it.':
    'Nagbago ang paunang bayad. Buksan ulit ang order bago ito singilin.',
  Advance: 'Paunang bayad',
  'Manager authorization': 'Pahintulot ng manager',
  'Order discount': 'Discount sa order',
  'Fully paid': 'Bayad na lahat',
  'Advance Order Logged': 'Naitala ang advance order',
  'Walk-in customer': 'Walk-in na customer',
};
