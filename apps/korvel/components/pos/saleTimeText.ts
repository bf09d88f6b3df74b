/** "Jan 5, 2025" and "02:30 PM". */
export function saleTimeText(time: string): [date: string, time: string] {
  const at = new Date(time);
  return [
    at.toLocaleDateString('en-PH', { month: 'short', day: 'numeric', year: 'numeric' }),
    at.toLocaleTimeString('en-PH', { hour: '2-digit', minute: '2-digit' }),
  ];
}
