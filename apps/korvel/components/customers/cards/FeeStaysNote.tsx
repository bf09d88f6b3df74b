import { AppText } from '@/ui/AppText';

/** For whoever ends a membership, or makes it shorter: a mistyped one has put money into their drawer that nobody gave them. */
export const FeeStaysNote = () => (
  <AppText muted variant="caption">
    The fee is not taken out of your drawer. If you give it back, say so when you hand over the cash.
  </AppText>
);
