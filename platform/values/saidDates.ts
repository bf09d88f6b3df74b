// As they stand in a date, with what follows them: alone, "Jun" and "Mon" are people, and stay as they are.
const weekdays = [
  ...['Sun, ', 'Mon, ', 'Tue, ', 'Wed, ', 'Thu, ', 'Fri, ', 'Sat, '],
  ...['Sunday, ', 'Monday, ', 'Tuesday, ', 'Wednesday, ', 'Thursday, ', 'Friday, ', 'Saturday, '],
];
const months = [
  ...[
    'Jan ',
    'Feb ',
    'Mar ',
    'Apr ',
    'May ',
    'Jun ',
    'Jul ',
    'Aug ',
    'Sep ',
    'Sept ',
    'Oct ',
    'Nov ',
    'Dec ',
  ],
  ...['January ', 'February ', 'March ', 'April ', 'June ', 'July ', 'August '],
  ...['September ', 'October ', 'November ', 'December '],
];

/** A number follows, and then no word: "Jun 5, 2026" is a day, "Jun 5 kilos" somebody's order. */
const dates = new RegExp(
  `\\b(${weekdays.join('|')})?(${months.join('|')})(?=(?:\\d{1,2}|\\d{4})(?:$|[^\\w\\s]|\\s[^\\w\\s]))`,
  'g',
);

/** The text with the names of its days and months as `say` has them. Dates are written in English, by one form for all. */
export const sayDates = (text: string, say: (name: string) => string | undefined): string =>
  text.replace(
    dates,
    (_, weekday: string | undefined, month: string) =>
      `${weekday ? (say(weekday) ?? weekday) : ''}${say(month) ?? month}`,
  );
