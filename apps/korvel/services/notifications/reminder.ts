/** What somebody has to do soon, with the page where it is done. */
export interface Reminder {
  id: string;
  title: string;
  message: string;
  route: string;
  tone: 'danger' | 'warning' | 'info';
}
