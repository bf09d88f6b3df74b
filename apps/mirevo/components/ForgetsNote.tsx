import { AppText } from '@/ui/AppText';

/** Stands wherever somebody could believe that an entry stays. */
export function ForgetsNote() {
  return (
    <AppText variant="caption" muted>
      Your entries are kept only while the planner is open. When you close it or open the business app, it
      forgets them and begins again with its examples.
    </AppText>
  );
}
