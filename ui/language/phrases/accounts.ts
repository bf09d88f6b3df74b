export const accountPhrases: Readonly<Record<string, string>> = {
  // Signed in, but without a workspace
  'No Workspace Found': 'Walang nakitang negosyo',
  "This account isn't linked to a Korvel workspace yet.":
    'Hindi pa naka-link ang account na ito sa isang negosyo sa Korvel.',
  'Are you a new owner?': 'Bago kang may-ari?',
  'Create your business and first branch. It only takes a minute.':
    'Gawin ang negosyo mo at unang branch. Isang minuto lang.',
  'Create a Business →': 'Gumawa ng Negosyo →',
  'Were you invited?': 'Inimbita ka ba?',
  "Ask your owner to send an invitation to this email address. You'll be able to sign in once they've added you.":
    'Magpa-send sa may-ari ng invitation sa email na ito. Makaka-login ka kapag naidagdag ka na niya.',
  'I Have an Invitation Code': 'May Invitation Code Ako',
  'Log in with a different account': 'Mag-login gamit ang ibang account',

  // Back from Google or from a link in an e-mail
  'Signing you in…': 'Nilo-login ka na…',
  'One moment while we verify your account.': 'Sandali lang, vine-verify ang account mo.',
  'Sign-in Failed': 'Hindi naka-login',
  'Back to Tovani Login': 'Bumalik sa Tovani Login',
  'Sign-in could not complete. Please try again.': 'Hindi natapos ang pag-login. Subukan ulit.',
  'Google returned to Korvel without a sign-in code. Go back to Korvel and log in with your email and password.':
    'Bumalik ang Google sa Korvel nang walang sign-in code. Bumalik sa Korvel at mag-login gamit ang email at password mo.',
  'This device stays with the account that was signed in.':
    'Mananatili sa device na ito ang account na naka-login.',
  'Log in to go on.': 'Mag-login para makapagpatuloy.',
  'This link was meant for another browser or app. If it came by email, your email is confirmed now.':
    'Para sa ibang browser o app ang link na ito. Kung galing ito sa email, confirmed na ang email mo.',
  'Log in with your email and password.': 'Mag-login gamit ang email at password mo.',
  'This link has expired or was used before. Ask for a new one, or log in.':
    'Expired na o nagamit na ang link na ito. Humingi ng bago, o mag-login.',
  'This firm invitation could not be matched to an active workspace. Ask the firm owner to resend it.':
    'Walang bukas na negosyo para sa invitation na ito. Ipa-send ulit ito sa may-ari ng firm.',

  // A forgotten password
  'Reset your password': 'Palitan ang password mo',
  "Enter your {product} login email and we'll send you a 6-digit reset code. You need an internet connection for this step.":
    'Ilagay ang email na pang-login mo sa {product} at papadalhan ka namin ng 6-digit code. Kailangan ng internet dito.',
  'Enter the email you use to log in to {product}.': 'Ilagay ang email na pang-login mo sa {product}.',
  'If an account exists for {email}, an email with a 6-digit code is on its way. Enter the code below and choose your new password.':
    'Kung may account ang {email}, may parating na email na may 6-digit code. Ilagay ang code sa ibaba at pumili ng bagong password.',
  'Your password has been reset. Log in with {email} and your new password.':
    'Napalitan na ang password mo. Mag-login gamit ang {email} at ang bagong password.',
  'Send reset code': 'Ipadala ang code',
  'Sending...': 'Ipinapadala...',
  'The online service did not answer. Check the connection and try again.':
    'Hindi sumagot ang online service. I-check ang internet at subukan ulit.',
  'The recovery email could not be sent. Please try again.': 'Hindi naipadala ang email. Subukan ulit.',
  'Reset code': 'Reset code',
  '6-digit code': '6-digit code',
  'New password': 'Bagong password',
  'New password (min. 8 characters)': 'Bagong password (8 pataas)',
  'Confirm new password': 'Ulitin ang bagong password',
  'Reset password': 'Palitan ang password',
  'Resetting...': 'Pinapalitan...',
  'Send a new code': 'Magpadala ng bagong code',
  'A new code is on its way.': 'Papunta na ang bagong code.',
  'Enter the 6-digit code from the reset email.': 'Ilagay ang 6-digit code na nasa email.',
  'Choose a password with at least 8 characters.': 'Pumili ng password na 8 letra o numero pataas.',
  'Passwords do not match.': 'Hindi magkapareho ang password.',
  'That code is invalid or has expired. Tap "Send a new code" and use the code from the newest email.':
    'Mali o expired na ang code. I-tap ang “Magpadala ng bagong code” at gamitin ang code sa pinakabagong email.',
  'Password reset failed. Please try again.': 'Hindi napalitan ang password. Subukan ulit.',
  'Too many codes were sent today. Use the one in the newest email, or try again tomorrow.':
    'Ang dami nang naipadalang code ngayong araw. Gamitin ang nasa pinakabagong email, o subukan ulit bukas.',

  // What an account needs now and then
  'Forgot Password': 'Nakalimutang Password',
  'Send a reset link to the owner or staff email.': 'Magpadala ng reset link sa email ng may-ari o staff.',
  'Send Reset Link': 'Ipadala ang Reset Link',
  'Password reset email requested. Check your inbox when online.':
    'Hiningi na ang email para sa password. I-check ang inbox mo kapag online.',
  'Reset Password': 'Palitan ang Password',
  'Enter a new password after opening the link in your email.':
    'Ilagay ang bagong password pagkabukas ng link sa email mo.',
  'Save New Password': 'I-save ang Password',
  'New Password': 'Bagong Password',
  'At least 8 characters': '8 letra at numero pataas',
  'Password updated. You can log in again.': 'Napalitan na ang password. Puwede ka nang mag-login ulit.',
  'Open the link in your reset email on this device first, or use "Forgot password?" on the login page.':
    'Buksan muna sa device na ito ang link na nasa reset email, o gamitin ang “Nakalimutan ang password?” sa login page.',
  'Enter a new password.': 'Ilagay ang bagong password.',
  'Use at least 8 characters.': 'Gumamit ng 8 letra at numero pataas.',
  'Use only letters and numbers — no special characters or spaces.':
    'Letra at numero lang — bawal ang symbol at space.',
  'Verify Email': 'I-verify ang Email',
  'Resend the verification email for this Korvel account.':
    'Ipadala ulit ang verification email ng Korvel account na ito.',
  'Send Verification Email': 'Ipadala ang Email',
  'Verification email requested. Check your inbox when online.':
    'Hiningi na ang verification email. I-check ang inbox mo kapag online.',
  'Accept Invitation': 'Tanggapin ang Invitation',
  'Accept a business invitation saved on this device.':
    'Tanggapin ang invitation ng negosyo na naka-save sa device na ito.',
  'Invitation ID': 'Invitation ID',
  'invite-...': 'invite-...',
  'Were you invited by email? Open the link in that email, or log in with that email address. No ID is needed.':
    'Sa email ka ba inimbita? Buksan ang link sa email na iyon, o mag-login gamit ang email address na iyon. Hindi kailangan ng ID.',
  'Invitation accepted on this device. It will sync when online.':
    'Tinanggap na ang invitation sa device na ito. Magsi-sync ito kapag online.',
  'Invitation was not found on this device.': 'Walang ganitong invitation sa device na ito.',
  'Invitation is no longer active.': 'Hindi na active ang invitation.',
  'Working...': 'Sandali lang...',
  'Request was not completed.': 'Hindi natapos ang request.',
  'Online auth is not connected.': 'Hindi naka-connect ang online login.',
  'Password reset and email verification need production auth to be connected.':
    'I-connect muna ang online login para mapalitan ang password at ma-verify ang email.',
  'Ask the administrator to connect production auth.': 'Ipa-connect sa administrator ang online login.',
  Timestamp: 'Oras',
  Device: 'Device',
  Message: 'Mensahe',
  'Zandoro Login Activity': 'Mga nag-login sa Zandoro',
  'Online login is not configured on this device.': 'Hindi naka-set up ang online login sa device na ito.',
  'Email or password is incorrect.': 'Mali ang email o password.',
  'Email verification is pending.': 'Hindi pa nakumpirma ang email.',
  'Your login session has expired.': 'Tapos na ang login mo. Mag-login ulit.',
  'Google sign-in is not enabled for this project yet.':
    'Hindi pa bukas dito ang pag-login gamit ang Google.',
  'Secure login took too long. Check the connection and try again.':
    'Masyadong matagal ang login. Tingnan ang koneksyon at subukan ulit.',
  'Session not established after sign-in. Please try again.': 'Hindi natuloy ang login. Subukan ulit.',
  'This account cannot sign in yet.': 'Hindi pa makaka-login ang account na ito.',
  'No business is assigned to this account.': 'Walang negosyo ang account na ito.',
  'No branch is assigned to this account.': 'Walang branch ang account na ito.',
  'Local owner accounts open with the Owner role.': 'Bilang May-ari nagbubukas ang account na nasa device.',
  'No saved local owner account was found on this device.':
    'Walang naka-save na account ng may-ari sa device na ito.',
  'Saved setup is missing its password. Log in online once to finish sync.':
    'Walang password ang naka-save na setup. Mag-login online nang isang beses para matapos ang sync.',
  'Unlock Zandoro': 'I-unlock ang Zandoro',
  'Unlock Korvel': 'I-unlock ang Korvel',
  'Use password': 'Gamitin ang password',
};
