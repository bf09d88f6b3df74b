import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight } from '@/ui/tokens';
import { linesUpTo, namesWithRoom, shortPeso } from './chartScale';

export interface Bar {
  key: string;
  /** Below the bar, as far as there is room: "10/15". */
  label: string;
  value: number;
  /** Read out in place of the label, in the reader's language: "Thursday, October 15". */
  name?: string;
}

export interface BarsProps {
  /** Says what the bars are of. */
  name: string;
  bars: readonly Bar[];
  color: string;
  /** The colour of the largest bar, which is named in words beside the chart. */
  strongColor?: string;
  height?: number;
  format?: (value: number) => string;
  formatLine?: (value: number) => string;
  /** Opens what a bar is made of. */
  onPress?: (bar: Bar) => void;
}

const ROOM_OF_NAME = 42;
const AXIS = 44;

/** Amounts side by side: the days of a period, say. Each bar says its name and amount to those who can't see it. */
export function Bars(props: BarsProps) {
  const { name, bars, color, strongColor = color, height = 130, onPress } = props;
  const { format = formatPeso, formatLine = shortPeso } = props;
  const say = useVisibleText();
  const [width, setWidth] = useState(0);
  const most = Math.max(0, ...bars.map(({ value }) => value));
  const lines = linesUpTo(most);
  const top = lines.at(-1) || 1;
  const named = namesWithRoom(bars.length, width - AXIS, ROOM_OF_NAME);
  const best = bars.find(({ value }) => value === most && value > 0);
  return (
    <View
      role="group"
      aria-label={say(name)}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <View style={[styles.chart, { height }]}>
        {lines.map((line) => (
          <View key={line} aria-hidden style={[styles.line, { bottom: (line / top) * height }]}>
            <AppText translate={false} style={styles.lineName}>
              {line === 0 ? '' : formatLine(line)}
            </AppText>
          </View>
        ))}
        <View style={styles.bars}>
          {bars.map((bar) => (
            <Tappable
              key={bar.key}
              translate={false}
              role={onPress ? 'button' : 'img'}
              disabled={!onPress}
              onPress={() => onPress?.(bar)}
              aria-label={`${bar.name ?? say(bar.label)}: ${format(bar.value)}`}
              style={styles.place}
            >
              <View
                style={[
                  styles.bar,
                  {
                    height: bar.value > 0 ? Math.max(2, (bar.value / top) * height) : 0,
                    backgroundColor: bar === best ? strongColor : color,
                  },
                ]}
              />
            </Tappable>
          ))}
        </View>
      </View>
      <View aria-hidden style={styles.names}>
        {bars.map(({ key, label }, index) => (
          <View key={key} style={styles.nameOfBar}>
            {named.has(index) ? (
              <AppText translate={false} numberOfLines={1} style={styles.name}>
                {label}
              </AppText>
            ) : null}
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  chart: { marginTop: 8 },
  line: {
    position: 'absolute',
    left: 0,
    right: 0,
    borderBottomWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.border,
  },
  lineName: {
    position: 'absolute',
    right: 0,
    bottom: -9,
    width: AXIS - 4,
    paddingLeft: 4,
    backgroundColor: colors.surface,
    color: colors.textMuted,
    fontSize: 12,
    lineHeight: 17,
  },
  bars: { position: 'absolute', top: 0, bottom: 0, left: 0, right: AXIS, flexDirection: 'row' },
  place: { flex: 1, justifyContent: 'flex-end', paddingHorizontal: '1%' },
  bar: { width: '100%', maxWidth: 44, alignSelf: 'center', borderTopLeftRadius: 3, borderTopRightRadius: 3 },
  names: { flexDirection: 'row', height: 20, marginTop: 4, marginRight: AXIS },
  nameOfBar: { flex: 1, alignItems: 'center', overflow: 'visible' },
  name: {
    width: ROOM_OF_NAME,
    // The name may be wider than its bar.
    maxWidth: ROOM_OF_NAME,
    color: colors.textMuted,
    fontSize: 12,
    lineHeight: 17,
    fontWeight: fontWeight.regular,
    textAlign: 'center',
  },
});
