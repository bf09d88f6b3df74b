import { DEFAULT_CREDIT_SETTINGS } from '@/apps/korvel/services/customers/creditRules';
import { reminderLink } from '@/apps/korvel/services/customers/utangMessages';
import { translatePapersBy } from '@/platform/values/sayOnPaper';
import { translatePaperText } from '@/ui/language/translateStoredText';

test('a shop that reads Filipino reminds in Filipino, until the owner writes words of their own', () => {
  const say = (text: string) => translatePaperText(text, 'filipino');
  translatePapersBy(say, say);
  const luz = { id: 'luz', customerName: 'Luz', balance: 1250, dueDate: '2026-12-24' };
  const settings = { ...DEFAULT_CREDIT_SETTINGS, emailReminderSubject: 'Kumusta, {{customer_name}}' };
  const sent = (channel: 'text' | 'email') =>
    decodeURIComponent(reminderLink(luz, channel, settings, 'Nena Store'));
  expect(sent('text')).toContain('₱ 1,250.00 po ang utang ninyo. Due date: Dis 24, 2026. Salamat po.');
  expect(sent('email')).toMatch(/subject=Kumusta, Luz&body=.*Paalala ito mula sa Nena Store/s);
});
