import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { PageLayer } from '@/ui/PageLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, sizing, spacing } from '@/ui/tokens';

export interface DetailsPageProps {
  title: string;
  /** A branch, or days: only dates are translated. */
  subtitle: string;
  onClose: () => void;
  children: ReactNode;
}

/** A list that a figure is made of, on a page of its own. */
export const DetailsPage = ({ title, subtitle, onClose, children }: DetailsPageProps) => (
  <PageLayer visible onClose={onClose} name={title} closeName="Close details" style={styles.page}>
    <View style={styles.head}>
      <View style={atoms.fill}>
        <AppText variant="title" role="heading" numberOfLines={2}>
          {title}
        </AppText>
        <AppText translate="dates" muted>
          {subtitle}
        </AppText>
      </View>
      <Tappable aria-label="Close details" onPress={onClose} style={styles.close}>
        <X size={20} color={colors.textMuted} />
      </Tappable>
    </View>
    {children}
  </PageLayer>
);

const styles = StyleSheet.create({
  page: { backgroundColor: colors.background },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    padding: spacing.lg,
    paddingBottom: 0,
  },
  close: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: colors.accentSoft,
  },
});
