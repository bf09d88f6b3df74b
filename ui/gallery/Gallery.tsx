import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppText } from '@/ui/AppText';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { InlineSelect } from '@/ui/forms/InlineSelect';
import { useKorvelLanguage } from '@/ui/language/languageSetting';
import { colors, sizing, spacing } from '@/ui/tokens';
import { FormSpecimens } from './FormSpecimens';
import { KitSpecimens } from './KitSpecimens';
import { ListSpecimens } from './ListSpecimens';
import { PictureSpecimens } from './PictureSpecimens';
import { PlannerSpecimens } from './PlannerSpecimens';
import { Chapter, Specimen } from './Specimen';

const languages = [
  { key: 'english', label: 'English' },
  { key: 'filipino', label: 'Filipino' },
];

/** Every control in every state, to look at while working on them. Development builds only. */
export function Gallery({ children }: { children?: ReactNode }) {
  const { language, setLanguage } = useKorvelLanguage();
  return (
    <NoWalkthrough>
      <TextDefaultsContext value={businessTextDefaults}>
        <SafeAreaView style={styles.page}>
          <ScrollView contentContainerStyle={styles.content}>
            <View style={styles.head}>
              <AppText translate={false} variant="title">
                Gallery
              </AppText>
              <InlineSelect
                options={languages}
                selectedKey={language}
                onSelect={(key) => setLanguage(key === 'filipino' ? 'filipino' : 'english')}
              />
            </View>
            <Chapter title="Text">
              <Specimen name="Variants, normal and muted">
                {(['title', 'heading', 'body', 'caption', 'metric'] as const).map((variant) => (
                  <View key={variant} style={styles.texts}>
                    <AppText variant={variant}>Sales</AppText>
                    <AppText variant={variant} muted>
                      Customers
                    </AppText>
                  </View>
                ))}
              </Specimen>
            </Chapter>
            <KitSpecimens />
            <FormSpecimens />
            <ListSpecimens />
            <PictureSpecimens />
            <PlannerSpecimens />
            {children}
          </ScrollView>
        </SafeAreaView>
      </TextDefaultsContext>
    </NoWalkthrough>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.background },
  content: {
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    padding: spacing.lg,
    paddingBottom: 80,
  },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  texts: { flexDirection: 'row', alignItems: 'baseline', gap: spacing.lg },
});
