/*
 * Lets the person pick a palette and a logo style, two choices that are set independently of each
 * other. The choices come from the shared theme lists, and a press hands the picked id to the
 * shared state. The screen holds no state of its own: the highlighted buttons and the current mark
 * follow the theme and profile that come back from there.
 */
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { BrandLogo } from '@/apps/mirevo/components/BrandLogo';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { logoStyles, themes } from '@/ui/planner/themes';
import { markChosen } from '@/ui/Tappable';

export function SettingsScreen() {
  const { profile, theme, setThemeId, setLogoStyle } = useAppTheme();
  return (
    <PlannerPage back title="Theme and logo">
      <Card elevated>
        <AppText variant="heading">Current brand</AppText>
        <CurrentMark id={profile.logoStyle} />
        <AppText muted>
          {fillText('{theme} palette · logo pack can be changed independently.', { theme: theme.name })}
        </AppText>
      </Card>
      <Card>
        <AppText variant="heading">App palettes</AppText>
        <View style={styles.choices}>
          {themes.map(({ id, name }) => (
            <Choice key={id} label={name} isChosen={id === theme.id} onPress={() => setThemeId(id)} />
          ))}
        </View>
      </Card>
      <Card>
        <AppText variant="heading">Logo pack icons</AppText>
        <BrandLogo width={280} height={90} />
        <BrandLogo width={280} height={90} variant="planner" />
        <View style={styles.choices}>
          {logoStyles.map(({ id, mark, label }) => (
            <Choice
              key={id}
              label={`${mark} ${label}`}
              isChosen={id === profile.logoStyle}
              onPress={() => setLogoStyle(id)}
            />
          ))}
        </View>
      </Card>
    </PlannerPage>
  );
}

/**
 * The two wordmarks are drawn as logos, so their ids are tested before the list of text marks is
 * searched. Any other id shows the mark of its style, untranslated; an id that the list lacks
 * falls back to "M." instead of failing on a missing entry.
 */
function CurrentMark({ id }: { id: string }) {
  if (id === 'planner-wordmark') return <BrandLogo width={280} height={95} variant="planner" />;
  if (id === 'professional-wordmark') return <BrandLogo width={280} height={95} />;
  const { mark } = logoStyles.find((style) => style.id === id) ?? { mark: 'M.' };
  return (
    <AppText variant="metric" translate={false}>
      {mark}
    </AppText>
  );
}

/**
 * What markChosen returns is spread first, so the variant, press handler and style given after it
 * win if a name occurs in both.
 */
function Choice({ label, isChosen, onPress }: { label: string; isChosen: boolean; onPress: () => void }) {
  return (
    <Button
      {...markChosen(isChosen)}
      variant={isChosen ? 'primary' : 'secondary'}
      onPress={onPress}
      style={styles.choice}
    >
      {label}
    </Button>
  );
}

/**
 * Choices wrap by the width at hand: two need 240 + 10 + 240 = 490, so a narrower row holds one,
 * which then grows to fill it.
 */
const styles = StyleSheet.create({
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  choice: { flexGrow: 1, flexBasis: 240 },
});
