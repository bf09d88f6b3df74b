import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { documentLines } from '@/apps/korvel/services/printing/documents/documentLines';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fontWeight } from '@/ui/tokens';

const WIDEST = 460;
/** What a phone's screen has beside the sheet. */
const BESIDE = 32;

/** What a document says, where no page can be shown: to read before it is printed or signed, and to send as a picture. */
export function DocumentSheet({ html }: { html: string }) {
  const width = Math.min(WIDEST, useWindowDimensions().width - BESIDE);
  return (
    <View style={[styles.sheet, { width }]}>
      {documentLines(html).map(({ title, details, value, look }, index) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a document's lines keep their places.
          key={index}
          style={details.length > 0 && styles.row}
        >
          <View style={styles.line}>
            <AppText translate={false} style={[styles.words, styles[look]]}>
              {title}
            </AppText>
            {value ? (
              <AppText translate={false} style={[styles.value, look === 'strong' && styles.strong]}>
                {value}
              </AppText>
            ) : null}
          </View>
          {details.map((detail) => (
            <AppText key={detail} translate={false} variant="caption" style={styles.detail}>
              {detail}
            </AppText>
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  // Paper is white, whatever the app's colours are.
  sheet: { gap: 6, padding: 16, backgroundColor: '#FFFFFF' },
  row: { paddingTop: 6, borderTopWidth: 1, borderTopColor: '#7C8682' },
  line: { flexDirection: 'row', gap: 12 },
  words: { ...atoms.fill, color: '#111111' },
  heading: { fontSize: 17, lineHeight: 23, fontWeight: fontWeight.bold },
  strong: { fontWeight: fontWeight.bold },
  plain: {},
  value: { flexShrink: 1, color: '#111111', textAlign: 'right', fontVariant: ['tabular-nums'] },
  detail: { color: '#222222' },
});
