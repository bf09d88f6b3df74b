import { DEFAULT_CREDIT_SETTINGS } from './creditRules';
import { nextReminder, reminderLink, renderUtangTemplate } from './utangMessages';

const luz = { id: 'luz', customerName: 'Luz {{amount}}', balance: 1250, dueDate: '2026-12-24' };

test.each([
  [DEFAULT_CREDIT_SETTINGS.smsReminderTemplate, luz, 'Nena Store', 'due Dec 24, 2026. Thank you.'],
  [
    DEFAULT_CREDIT_SETTINGS.smsReminderTemplate,
    { ...luz, dueDate: undefined },
    '',
    'due No due date set. Thank you.',
  ],
  ['{{ amount }} {{Amount}} {{amount}}', luz, '', '{{ amount }} {{Amount}} ₱ 1,250.00'],
  ['{{store_name}}: {{customer_name}}', luz, ' ', 'Korvel: Luz {{amount}}'],
])('%s says what it stands for, once', (template, account, business, ending) => {
  expect(renderUtangTemplate(template, account, business).endsWith(ending)).toBe(true);
});

test('a reminder opens the phone’s own app, for the number as it is dialled', () => {
  const settings = { ...DEFAULT_CREDIT_SETTINGS, smsReminderTemplate: '{{amount}} & more' };
  const link = reminderLink({ ...luz, customerPhone: '+63 (917) 555-0123' }, 'text', settings, '');
  expect(link).toBe('sms:+639175550123?body=%E2%82%B1%201%2C250.00%20%26%20more');
});

test('several are reminded one by one: who owes nothing is left alone, who has no number is counted', () => {
  const phone = { customerPhone: '0917' };
  const selected = [
    { ...luz, ...phone, id: 'paid', balance: 0 },
    { ...luz, id: 'no phone' },
    { ...luz, ...phone, id: 'first' },
    { ...luz, ...phone, id: 'second' },
  ];
  expect(nextReminder(selected, 'text')).toMatchObject({ next: { id: 'first' }, left: 1, skipped: 1 });
  expect(nextReminder(selected, 'email')).toMatchObject({ next: undefined, skipped: 3 });
});
