import { type Href, router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Card } from '@/ui/planner/Card';
import { ListRow } from '@/ui/planner/ListRow';
import { Tappable } from '@/ui/Tappable';

const pages: ReadonlyArray<{ title: string; path: Href }> = [
  { title: 'Profile', path: '/profile' },
  { title: 'Theme and logo', path: '/settings' },
  { title: 'Review transactions', path: '/review' },
  { title: 'Terms', path: '/terms' },
  { title: 'Privacy', path: '/privacy' },
  { title: 'Data export', path: '/data-export' },
  { title: 'Account deletion', path: '/account-deletion' },
];

export function MoreScreen() {
  return (
    <PlannerPage title="More">
      <Card>
        {pages.map(({ title, path }) => (
          <ListRow
            key={title}
            title={title}
            subtitle="Open"
            right={
              <Tappable
                role="link"
                aria-label={fillText('View {name}', { name: title })}
                onPress={() => router.push(path)}
                style={styles.view}
              >
                <AppText style={atoms.bold}>View</AppText>
              </Tappable>
            }
          />
        ))}
      </Card>
    </PlannerPage>
  );
}

const styles = StyleSheet.create({
  view: { minHeight: 48, minWidth: 64, alignItems: 'flex-end', justifyContent: 'center' },
});
