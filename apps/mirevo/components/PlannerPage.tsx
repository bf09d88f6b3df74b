import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Button } from '@/ui/planner/Button';
import { Screen } from '@/ui/planner/Screen';

export const PAGE_WIDTH = 1080;

export interface PlannerPageProps {
  title?: string;
  children: ReactNode;
  /** For pages that lie on top of the tabs, which have no bar to leave them by. */
  back?: boolean;
}

function goBack() {
  if (router.canGoBack()) router.back();
  else router.replace('/(tabs)/dashboard');
}

export function PlannerPage({ title, children, back = false }: PlannerPageProps) {
  return (
    <Screen>
      <View style={[styles.page, back && styles.narrow]}>
        {title ? (
          <View style={styles.head}>
            <AppText variant="title" role="heading" style={atoms.fill}>
              {title}
            </AppText>
            {back ? (
              <Button variant="ghost" onPress={goBack}>
                Back
              </Button>
            ) : null}
          </View>
        ) : null}
        {children}
      </View>
    </Screen>
  );
}

/** Puts two columns beside one another where there is room. */
export function Columns({ left, right }: { left: ReactNode; right: ReactNode }) {
  const sideBySide = useWindowDimensions().width >= 760;
  const column = sideBySide ? styles.column : styles.stacked;
  return (
    <View style={sideBySide ? styles.columns : styles.stacked}>
      <View style={column}>{left}</View>
      <View style={column}>{right}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: PAGE_WIDTH, alignSelf: 'center', gap: 14 },
  narrow: { maxWidth: 640 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  columns: { flexDirection: 'row', gap: 14 },
  column: { flex: 1, minWidth: 0, gap: 14 },
  stacked: { gap: 14 },
});
