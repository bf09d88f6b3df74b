import type { PhraseFile } from '@/ui/language/phraseFile';

export const sessionPhrases: PhraseFile = {
  keyed: {
    back_to_login: ['Back to login', 'Bumalik sa login'],
    enter_email: ['Enter your email address.', 'Ilagay ang email mo.'],
    enter_password: ['Enter your password.', 'Ilagay ang password mo.'],
    incorrect_login: ['Incorrect email or password.', 'Mali ang email o password.'],
    login_not_configured: [
      'Online login is not set up on this device.',
      'Hindi pa naka-set up ang online login sa device na ito.',
    ],
    login_activity: ['Login activity', 'Mga nag-login'],
    login_activity_subtitle: ['Who signed in, where, and when', 'Sino ang nag-login, saan, at kailan'],
    no_login_activity: ['No login activity yet', 'Wala pang nag-login'],
    login_activity_empty: [
      'Sign-ins on this device and its branches will show here.',
      'Dito makikita ang mga nag-login sa device na ito at sa mga branch.',
    ],
  },
  phrases: {},
};
