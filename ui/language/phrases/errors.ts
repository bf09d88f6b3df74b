/** Failures as they are told, updates, and installing the app. */
export const errorPhrases: Readonly<Record<string, string>> = {
  // The recovery card
  'This screen stopped safely': 'Nagka-problema ang screen. Ligtas ang mga na-save mo.',
  'Your other screens and saved data are still available. Retry this screen or return to Dashboard.':
    'Nandiyan pa ang ibang screen at ang mga na-save mo. Subukan ulit ang screen o bumalik sa Dashboard.',
  'Retry screen': 'Subukan ulit',

  // The error card
  'Report Issue': 'I-report',
  'Saving...': 'Sine-save...',
  'Reference: {id}': 'Reference: {id}',
  'Issue saved': 'Na-save ang report',
  Dismiss: 'Itabi',

  // What failures are called
  'Something went wrong.': 'Nagka-problema.',
  'Sign-in was interrupted.': 'Naputol ang pag-login.',
  'Google sign-in opened in a different browser session and could not finish securely.':
    'Sa ibang browser nabuksan ang Google sign-in kaya hindi ito natapos.',
  'Go back and try connecting Google again. If you are using the installed web app, open Korvel in the browser and try once more.':
    'Bumalik at ikonekta ulit ang Google. Kung naka-install ang web app, buksan ang Korvel sa browser at subukan ulit.',
  'Google connection did not return correctly.': 'Hindi nakabalik nang maayos ang Google.',
  'Google finished, but Korvel did not receive the details needed to continue.':
    'Tapos na sa Google, pero hindi natanggap ng Korvel ang kailangan para magpatuloy.',
  'Log in with your email and password, then connect Google again from Settings → Backup & Restore.':
    'Mag-login gamit ang email at password, tapos ikonekta ulit ang Google sa Settings → Backup at data.',
  'Google connection could not complete.': 'Hindi natapos ang pagkonekta sa Google.',
  'Korvel received the return from Google, but could not finish the secure session.':
    'Nakabalik na mula sa Google, pero hindi natapos ng Korvel ang login.',
  'Try connecting Google again from Settings → Backup & Restore. If it repeats, report the issue so the callback can be reviewed.':
    'Ikonekta ulit ang Google sa Settings → Backup at data. Kung maulit, i-report para masuri.',
  'Access is limited.': 'Hindi ka puwede rito.',
  'Log in with your own account to do this.': 'Mag-login gamit ang sarili mong account para magawa ito.',
  'Business and display name are required.': 'Kailangan ang negosyo at ang pangalan.',
  'Patient lookup permission is required.': 'Kailangan ng pahintulot para makita ang mga pasyente.',
  'Clinic session timeout must be between 5 and 120 minutes.':
    'Dapat 5 hanggang 120 minuto ang oras bago mag-logout.',
  'Clinical or medical notes are not allowed in Solvani phase one. Use administrative labels only.':
    'Bawal dito ang mga talang medikal. Pang-opisina lang ang isulat.',
  'Your role does not allow this action.': 'Hindi ito pinapayagan ng role mo.',
  'Ask the owner to adjust your role, then try again.': 'Ipabago sa may-ari ang role mo, tapos subukan ulit.',
  'Connection issue.': 'Problema sa internet.',
  'Korvel could not reach the online service right now.': 'Hindi maabot ng Korvel ang online service ngayon.',
  'You can keep working offline. Try syncing again when the connection is stable.':
    'Tuloy lang ang trabaho kahit offline. Mag-sync ulit kapag maayos na ang internet.',
  'Hardware needs attention.': 'May problema sa device.',
  'The connected device did not respond as expected.': 'Hindi sumagot nang maayos ang nakakonektang device.',
  'Check the device power, connection, and pairing, then try again.':
    'I-check kung bukas, nakakonekta at naka-pair ang device, tapos subukan ulit.',
  'Review the details on this screen, then try again.':
    'Tingnan ang mga detalye sa screen na ito, tapos subukan ulit.',
  'The app could not complete the request.': 'Hindi ito natapos ng app.',
  'Try again. If it still happens, report the issue so it can be reviewed.':
    'Subukan ulit. Kung mangyari pa rin, i-report para masuri.',

  // Updates
  'Accept & install': 'Sige, i-install',
  'Retry update': 'Subukan ulit',
  'Updating…': 'Nag-a-update…',
  'Downloading update inside Korvel…': 'Dina-download ang update sa loob ng Korvel…',
  'Verifying the signed update…': 'Chine-check ang update…',
  'Installing the verified update automatically…': 'Ini-install na ang update…',
  'The update download did not finish.': 'Hindi natapos ang pag-download ng update.',
  'The downloaded update is incomplete.': 'Kulang ang na-download na update.',
  'Update size verification failed. Please retry.': 'Mali ang laki ng update. Subukan ulit.',
  'Update checksum verification failed. Please retry.': 'Sira ang na-download na update. Subukan ulit.',
  'The update could not be installed.': 'Hindi ma-install ang update.',
  'Update storage is not available.': 'Walang mapaglagyan ng update.',

  // Installing the web page
  Install: 'I-install',
  'Faster access and offline use on this device.': 'Mas mabilis buksan, at gumagana kahit offline.',
};
