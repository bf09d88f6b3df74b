import { useState } from 'react';
import { Image, Platform, StyleSheet, Text, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import type { PaperWidth } from '@/apps/korvel/offline/printing/receiptTemplate';
import { type LetterStyle, thermalParts } from '@/apps/korvel/services/printing/thermal/escPos';
import { columnsOf } from '@/apps/korvel/services/printing/thermal/thermalText';
import { radii, shadows, spacing } from '@/ui/tokens';

type Line = Array<{ text: string; style: LetterStyle } | { code: string; size?: string }>;

/** The width of a letter, in parts of its height: all letters of a receipt are as wide. */
const LETTER = 0.602;
const WIDEST: Readonly<Record<PaperWidth, number>> = { '58mm': 300, '80mm': 420 };
const DOTS: Readonly<Record<PaperWidth, number>> = { '58mm': 384, '80mm': 576 };
const MARGIN = spacing.md;
const letters = Platform.select({ ios: 'Courier', android: 'monospace', default: 'Courier New, monospace' });

function linesOf(receipt: string): Line[] {
  const lines: Line[] = [[]];
  for (const part of thermalParts(receipt)) {
    if (part.kind === 'text') {
      for (const [place, text] of part.text.split('\n').entries()) {
        if (place > 0) lines.push([]);
        if (text) lines.at(-1)?.push({ text, style: part.style });
      }
    } else lines.at(-1)?.push({ code: part.text, size: part.kind === 'qr' ? part.size : undefined });
  }
  while (lines.at(-1)?.length === 0) lines.pop();
  return lines;
}

export interface ThermalPaperProps {
  /** The text that the printer gets. */
  text: string;
  paper: PaperWidth;
  logoUrl?: string;
  /** Shows only the head of a long receipt. */
  height?: number;
  name: string;
}

/** Shows what a receipt printer makes of a text: its letters, its columns, its codes. */
export function ThermalPaper({ text, paper, logoUrl, height, name }: ThermalPaperProps) {
  const [room, setRoom] = useState(WIDEST[paper]);
  const width = Math.min(WIDEST[paper], room) - 2 * MARGIN;
  const size = width / columnsOf(paper) / LETTER;
  const lineHeight = size * 1.3;
  return (
    <View
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      role="img"
      aria-label={name}
      style={styles.place}
    >
      <View style={[styles.paper, { width: width + 2 * MARGIN, maxHeight: height }]}>
        {logoUrl ? <Image source={{ uri: logoUrl }} resizeMode="contain" style={styles.logo} /> : null}
        {linesOf(text).map((line, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has nothing but its place
          <View key={place} style={[styles.line, { minHeight: lineHeight }]}>
            {line.map((piece, at) =>
              'code' in piece ? (
                // biome-ignore lint/suspicious/noArrayIndexKey: nor has a piece of it
                <View key={at} style={styles.code}>
                  <QrCode value={piece.code} size={codeWidth(piece.size, paper, width)} name={piece.code} />
                </View>
              ) : (
                <Text
                  // biome-ignore lint/suspicious/noArrayIndexKey: nor has a piece of it
                  key={at}
                  allowFontScaling={false}
                  style={[styles.letters, lookOf(piece.style, size, lineHeight)]}
                >
                  {/* On a phone, plain spaces at the end of a line take no room. */}
                  {piece.text.replaceAll(' ', '\u00A0')}
                </Text>
              ),
            )}
          </View>
        ))}
      </View>
    </View>
  );
}

const codeWidth = (size: string | undefined, paper: PaperWidth, width: number) =>
  Math.min(width, ((size ? Number(size) * 2.6 : 320) / DOTS[paper]) * width);

function lookOf({ width, height, ...style }: LetterStyle, size: number, lineHeight: number) {
  const isTall = height > width;
  return {
    fontSize: size * width,
    lineHeight: lineHeight * height,
    fontWeight: style.isBold ? ('700' as const) : ('400' as const),
    textDecorationLine: style.isUnderlined ? ('underline' as const) : ('none' as const),
    color: style.isReversed ? '#FFF' : '#111',
    backgroundColor: style.isReversed ? '#111' : 'transparent',
    transform: isTall ? [{ scaleY: 1.6 }] : [],
  };
}

/** A browser would break a row of dashes. A phone doesn't, and React Native's types lack the name. */
const UNBROKEN = { whiteSpace: 'pre' };

const styles = StyleSheet.create({
  place: { width: '100%', alignItems: 'center' },
  paper: {
    ...shadows.card,
    padding: MARGIN,
    overflow: 'hidden',
    borderRadius: radii.sm,
    borderWidth: 1,
    borderColor: '#E3E3DE',
    backgroundColor: '#FFF',
  },
  logo: { width: '100%', height: 90, marginBottom: spacing.sm },
  line: { flexDirection: 'row', alignItems: 'flex-end' },
  letters: { ...UNBROKEN, flexShrink: 0, fontFamily: letters },
  code: { flex: 1, alignItems: 'center' },
});
