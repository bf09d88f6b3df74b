/*
 * Draws a legal document in the reader's language: the title, the date of the last change, then a
 * card for each section. LegalPage and Section each read the current language and use it as an
 * index into the LegalText objects they are given, so P receives a plain string and knows nothing
 * of languages. P turns the double-asterisk markers into semi-bold text. Translation is switched
 * off on each AppText, because the strings are already in the chosen language.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useCurrentLanguage } from '@/ui/language/languageSetting';
import { Card } from '@/ui/planner/Card';
import { Screen } from '@/ui/planner/Screen';
import { fontWeight, spacing } from '@/ui/tokens';
import { LAST_UPDATED, type LegalSection, type LegalText } from './legalText';

/**
 * Label and date are joined per language, once at module load, so that a Filipino label never
 * stands beside an English date. The result has the shape of any other LegalText and is indexed by
 * language in the same way.
 */
const lastUpdated: LegalText = {
  english: `Last updated: ${LAST_UPDATED.english}`,
  filipino: `Huling binago: ${LAST_UPDATED.filipino}`,
};

/**
 * Expects distinct English titles, since they are the keys of the sections. Keying by English
 * rather than by the shown text keeps the keys the same when the language changes, so React
 * updates the cards in place instead of building new ones. An empty list leaves just the title and
 * the date.
 */
export function LegalPage({ title, sections }: { title: LegalText; sections: readonly LegalSection[] }) {
  const language = useCurrentLanguage();
  // The screen's own bottom padding is turned off because the column brings its own, spacing.xxxl,
  // below the last card.
  return (
    <Screen padBottom={false}>
      <View style={styles.column}>
        <AppText variant="title" role="heading" translate={false}>
          {title[language]}
        </AppText>
        <P text={lastUpdated[language]} />
        {sections.map((section) => (
          <Section key={section.title.english} {...section} />
        ))}
      </View>
    </Screen>
  );
}

/**
 * Takes the fields of a LegalSection as its props, which is why the page can spread a section
 * straight into it. Paragraph keys are the English texts, for the same reason as the section keys.
 */
function Section({ title, paragraphs }: LegalSection) {
  const language = useCurrentLanguage();
  return (
    <Card>
      <AppText variant="heading" role="heading" translate={false}>
        {title[language]}
      </AppText>
      {paragraphs.map((paragraph) => (
        <P key={paragraph.english} text={paragraph[language]} />
      ))}
    </Card>
  );
}

/**
 * Splitting on the marker puts plain text at even positions and marked terms at odd ones: “We
 * follow **the Act** here” gives “We follow ”, “the Act” and “ here”, and position 1 is set in
 * semi-bold. A text that starts with a marker yields an empty first piece, so the rule still
 * holds. A marker without its partner would turn the rest of the paragraph semi-bold. The term is
 * its own key, so it may be marked only once in a paragraph.
 */
function P({ text }: { text: string }) {
  return (
    <AppText muted selectable translate={false} style={styles.paragraph}>
      {text.split('**').map((part, index) =>
        index % 2 === 0 ? (
          part
        ) : (
          <AppText key={part} muted translate={false} style={styles.term}>
            {part}
          </AppText>
        ),
      )}
    </AppText>
  );
}

/**
 * The paragraph and the term repeat the same line height, 21, so that a semi-bold term sits in
 * lines as tall as the text around it; change them together.
 */
const styles = StyleSheet.create({
  // A longer line is hard to read on.
  column: { width: '100%', maxWidth: 720, alignSelf: 'center', gap: 14, paddingBottom: spacing.xxxl },
  paragraph: { lineHeight: 21 },
  term: { lineHeight: 21, fontWeight: fontWeight.semibold },
});
