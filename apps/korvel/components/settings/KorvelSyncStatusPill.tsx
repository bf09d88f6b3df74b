// Stand-in: the state of sync and backup shows here; "onAccent" is for a coloured header.
export function KorvelSyncStatusPill(_props: { variant?: 'default' | 'onAccent'; compact?: boolean }) {
  return null;
}
