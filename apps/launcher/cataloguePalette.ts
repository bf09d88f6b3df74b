/** The catalogue looks the same whatever the planner's theme. */
export const palette = {
  background: '#061211',
  card: '#0c1f1d',
  cardHovered: '#12302c',
  border: '#1f4641',
  text: '#effaf8',
  muted: '#9fbdb8',
  teal: '#14b8a6',
  brightTeal: '#2dd4bf',
  inkOnTeal: '#04211d',
  available: '#4ade80',
} as const;
