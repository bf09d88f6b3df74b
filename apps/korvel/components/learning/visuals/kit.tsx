/*
 * Holds the colours and drawn parts from which the tutorial pictures are built, and the frame that
 * puts them on screen. A picture hands MockScreen a function; MockScreen works out a scale and a
 * drawing area, calls the function with that area, and shifts the result so that the control in
 * question is in view. The parts place themselves by absolute coordinates in drawing units, not
 * pixels, and later ones paint over earlier ones. The pulsing rings lie above the drawing as
 * ordinary views, so their position is converted back to pixels.
 */
import type { ReactNode } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import Svg, { Circle, G, Line, Path, Rect, Text, type TextProps } from 'react-native-svg';

/** The drawings' own colours: they look the same in every trade. */
export const ink = {
  brand: '#1B4D47',
  brandMid: '#2D6B5E',
  accent: '#A7E6D8',
  accentMid: '#4BA89A',
  bg: '#F0FAF8',
  surface: '#FFFFFF',
  border: '#D0E8E2',
  muted: '#6B7A72',
  text: '#1A2E2A',
  red: '#D94F4F',
  amber: '#D97706',
  green: '#16A34A',
} as const;

const font = "Inter, -apple-system, BlinkMacSystemFont, 'Segoe UI', sans-serif";

/**
 * As a prop this is in pixels; what a drawing function receives has the same shape but is in
 * drawing units.
 */
export interface Frame {
  width: number;
  height: number;
}

/**
 * The rings read the value over the range 0 to 1, so whoever drives it should stay within that.
 */
export interface VisualProps extends Frame {
  pulse: Animated.Value;
}

interface Place {
  x: number;
  y: number;
}

interface Box extends Place {
  w: number;
  h: number;
}

export interface MockScreenProps extends VisualProps {
  /** The height that shows all of it without one thing over another. */
  tall: number;
  /** The control that the slide speaks of. */
  lit?: (frame: Frame) => readonly [x: number, y: number];
  /** How far down to look where nothing is lit. */
  eye?: number;
  children: (frame: Frame) => ReactNode;
}

/** The width that the fullest table needs. Whatever a frame has beyond that makes the letters larger. */
const NARROWEST = 285;
/**
 * Caps the enlargement. From a width of 370.5 upward the letters stop growing, and the drawing
 * gets more units to spread over.
 */
const LARGEST = 1.3;

/** A picture of a page. Where there is no room for all of it, the part around the lit control shows. */
export function MockScreen({ pulse, width, height, tall, lit, eye = 0, children }: MockScreenProps) {
  // A width of 342 gives 342 / 285 = 1.2. Below 285 the scale stays at 1, so the letters keep
  // their size and the drawing has fewer units to fit in.
  const scale = Math.min(Math.max(width / NARROWEST, 1), LARGEST);
  // The area is at least as tall as the drawing needs, even if the frame is lower. At 342 by 180
  // with a need of 204, the frame offers 150 units, so the area becomes 285 by 204.
  const frame = { width: width / scale, height: Math.max(height / scale, tall) };
  // The lit point is asked for with the enlarged area, because drawings place their buttons from
  // its bottom edge. Without a lit control just the height to look at counts, and x goes unused.
  const [x, y] = lit?.(frame) ?? [0, eye];
  const whole = frame.height * scale;
  // Moves the picture up until the lit point is at mid-frame, but not past either end. In the
  // example above a light at 182 units lies at 218.4 pixels; centring it would take 128.4, yet the
  // picture is 244.8 tall, so the shift stops at 64.8 and its bottom edge meets the frame's. The
  // caller has to clip what sticks out. The rings share this view and move along.
  return (
    <View style={{ top: -Math.min(Math.max(y * scale - height / 2, 0), whole - height) }}>
      <Svg width={width} height={whole} viewBox={`0 0 ${frame.width} ${frame.height}`}>
        <Rect {...frame} fill={ink.bg} />
        {children(frame)}
      </Svg>
      {lit ? <PulseOverlay x={x * scale} y={y * scale} pulse={pulse} /> : null}
    </View>
  );
}

/**
 * The font comes before the spread, so a caller can still pass another.
 */
export const SvgText = (props: TextProps) => <Text fontFamily={font} {...props} />;

export const SvgTitle = ({ x = 12, y = 20, children }: Partial<Place> & { children: string }) => (
  <SvgText x={x} y={y} fontSize={11} fontWeight="700" fill={ink.text}>
    {children}
  </SvgText>
);

export const SvgCaption = ({ x = 12, y, children }: Partial<Place> & { y: number; children: string }) => (
  <SvgText x={x} y={y} fontSize={8} fontWeight="700" fill={ink.muted}>
    {children}
  </SvgText>
);

export interface BtnProps extends Omit<Box, 'h'> {
  h?: number;
  label: string;
  primary?: boolean;
  danger?: boolean;
  ghost?: boolean;
  /** A colour in place of the tone's. */
  fill?: string;
  opacity?: number;
}

/**
 * SVG text is placed by its baseline, hence the 4 units below the middle. A radius of half the
 * height makes the ends fully round.
 */
export function Btn({ x, y, w, h = 20, label, primary, danger, ghost, fill, opacity }: BtnProps) {
  // An explicit fill beats every flag, then primary beats danger, and danger beats ghost. With
  // none of them the button takes the page's background colour.
  const tone = fill ?? (primary ? ink.brand : danger ? ink.red : ghost ? 'none' : ink.bg);
  // Decides the lettering: light on a coloured button, dark on a ghost or plain one.
  const isFilled = Boolean(fill || primary || danger);
  return (
    <G opacity={opacity}>
      <Rect
        x={x}
        y={y}
        width={w}
        height={h}
        rx={h / 2}
        fill={tone}
        stroke={ghost ? ink.border : undefined}
        strokeWidth={ghost ? 1 : undefined}
      />
      <SvgText
        x={x + w / 2}
        y={y + h / 2 + 4}
        fontSize={9}
        fontWeight="600"
        textAnchor="middle"
        fill={isFilled ? ink.surface : ink.text}
      >
        {label}
      </SvgText>
    </G>
  );
}

/** The button that a form ends with. */
export const Action = ({ width, height, label }: Frame & { label: string }) => (
  <Btn primary x={12} y={height - 34} w={width - 24} h={24} label={label} />
);

/**
 * The middle of the button above: its top is at height - 34 and it is 24 tall, so 34 - 12 = 22
 * from the bottom. The two must change together.
 */
export const actionLight = ({ width, height }: Frame) => [width / 2, height - 22] as const;

export interface CardProps extends Box {
  r?: number;
  highlighted?: boolean;
  fill?: string;
}

/**
 * The highlight is a second, translucent shape over the first. Contents have to be drawn after the
 * card, or it would cover them.
 */
export function Card({ x, y, w, h, r = 8, highlighted, fill = ink.surface }: CardProps) {
  const shape = { x, y, width: w, height: h, rx: r };
  return (
    <>
      <Rect
        {...shape}
        fill={fill}
        stroke={highlighted ? ink.accentMid : ink.border}
        strokeWidth={highlighted ? 2 : 1}
      />
      {highlighted ? <Rect {...shape} fill={ink.accent} opacity={0.15} /> : null}
    </>
  );
}

/**
 * The label is drawn 3 units above y, so a caller must leave room there. The " v" of a list value
 * is plain text and is shown as it is.
 */
export interface FieldProps extends Omit<Box, 'h'> {
  h?: number;
  label: string;
  /** A value that ends in " v" is chosen from a list. */
  value?: string;
  focused?: boolean;
}

/**
 * The caret's place is estimated at 5.5 units a letter, not measured. "Sample Customer" has 15
 * letters, so the caret stands 8 + 82.5 = 90.5 units from the left edge; with an empty value it
 * stands at 8.
 */
export function Field({ x, y, w, h = 22, label, value = '', focused }: FieldProps) {
  return (
    <>
      <SvgText x={x} y={y - 3} fontSize={7} fontWeight="600" fill={ink.muted}>
        {label}
      </SvgText>
      <Rect
        x={x}
        y={y}
        width={w}
        height={h}
        rx={6}
        fill={ink.surface}
        stroke={focused ? ink.accentMid : ink.border}
        strokeWidth={focused ? 1.5 : 1}
      />
      {value ? (
        <SvgText x={x + 8} y={y + h / 2 + 3} fontSize={9} fill={ink.text}>
          {value}
        </SvgText>
      ) : null}
      {focused ? (
        <Rect x={x + 8 + 5.5 * value.length} y={y + 5} width={1.5} height={h - 10} rx={1} fill={ink.brand} />
      ) : null}
    </>
  );
}

export interface TableRowProps extends Omit<Box, 'h'> {
  cols: readonly string[];
  header?: boolean;
  highlighted?: boolean;
  fill?: string;
  /** The colours of single columns, where they differ. */
  inks?: Readonly<Record<number, string>>;
}

/**
 * Columns share the width equally, whatever their text, and nothing is cut off or wrapped. Five
 * columns over 269 units start 53.8 apart.
 */
function TableRow({ x, y, w, cols, header, highlighted, fill, inks = {} }: TableRowProps) {
  // The table places its first row 18 below its top, which has to equal the header's height here.
  const h = header ? 18 : 22;
  // The two digits after the colour are its opacity in hexadecimal, 33 being a fifth. This works
  // because the accent is written with six digits.
  const ground = fill ?? (header ? ink.bg : highlighted ? `${ink.accent}33` : ink.surface);
  // A colour given for the column wins even in a header or a highlighted row. A highlight by
  // itself recolours just the first column.
  const colour = (column: number) =>
    inks[column] ?? (header ? ink.muted : highlighted && column === 0 ? ink.brand : ink.text);
  return (
    <>
      <Rect x={x} y={y} width={w} height={h} fill={ground} stroke={ink.border} strokeWidth={0.5} />
      {cols.map((text, column) => (
        <SvgText
          // biome-ignore lint/suspicious/noArrayIndexKey: a drawing's columns never move
          key={column}
          x={x + 6 + (column * w) / cols.length}
          y={y + h / 2 + 3.5}
          fontSize={header ? 7 : 8.5}
          fontWeight={header ? '700' : '400'}
          fill={colour(column)}
        >
          {text}
        </SvgText>
      ))}
    </>
  );
}

export interface TableProps extends Omit<Box, 'h'> {
  head: readonly string[];
  /**
   * The joined cells serve as React's key, so no two rows may have the same text throughout.
   */
  rows: ReadonlyArray<readonly string[]>;
  /** The distance from one row to the next. */
  pitch?: number;
  /**
   * Spread after the row's own props, so it can replace any of them, position and cells included.
   */
  row?: (index: number) => Partial<TableRowProps>;
}

/** A header with its rows below it. */
export const Table = ({ x, y, w, head, rows, pitch = 22, row }: TableProps) => (
  <>
    <TableRow header x={x} y={y} w={w} cols={head} />
    {rows.map((cols, index) => (
      <TableRow key={cols.join()} x={x} y={y + 18 + index * pitch} w={w} cols={cols} {...row?.(index)} />
    ))}
  </>
);

/** A name at the left, its sum at the right. */
export function Amount({
  x,
  y,
  w,
  label,
  value,
  fill = ink.text,
  size = 9,
  bold,
}: Omit<Box, 'h'> & { label: string; value: string; fill?: string; size?: number; bold?: boolean }) {
  // Bold also changes who gets the colour: a bold line colours label and sum, a plain one colours
  // the sum and leaves the label dark.
  const look = { y, fontSize: size, fontWeight: bold ? '700' : '400' };
  return (
    <>
      <SvgText {...look} x={x} fill={bold ? fill : ink.text}>
        {label}
      </SvgText>
      <SvgText {...look} x={x + w} textAnchor="end" fill={fill}>
        {value}
      </SvgText>
    </>
  );
}

export const Rule = ({ x, y, w, dashed }: Omit<Box, 'h'> & { dashed?: boolean }) => (
  <Line
    x1={x}
    x2={x + w}
    y1={y}
    y2={y}
    stroke={ink.border}
    strokeWidth={1}
    strokeDasharray={dashed ? '3 3' : undefined}
  />
);

interface GlyphProps {
  cx: number;
  cy: number;
}

/**
 * The mark is not centred on its point: at size 8 it runs from 4 left to 5 right and from 5 above
 * to 3 below. Callers that need it centred shift the point a little.
 */
export function SvgCheck({
  cx,
  cy,
  size = 8,
  color = ink.surface,
  strokeWidth = 1.5,
}: GlyphProps & { size?: number; color?: string; strokeWidth?: number }) {
  const s = size / 8;
  return (
    <Path
      d={`M${cx - 4 * s} ${cy}L${cx - s} ${cy + 3 * s}L${cx + 5 * s} ${cy - 5 * s}`}
      fill="none"
      stroke={color}
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  );
}

/**
 * The body begins 4 units below the top to leave room for the hump, which puts its middle, and so
 * the lens, at cy + 2. Hump and lens keep their size when w and h change.
 */
export function SvgCamera({ cx, cy, w = 32, h = 24 }: GlyphProps & { w?: number; h?: number }) {
  const top = cy - h / 2;
  const line = { fill: 'none', stroke: ink.muted, strokeWidth: 1.5 };
  return (
    <>
      <Rect {...line} x={cx - w / 2} y={top + 4} width={w} height={h - 4} rx={4} />
      <Path {...line} d={`M${cx - 5} ${top + 4}L${cx - 3} ${top}H${cx + 3}L${cx + 5} ${top + 4}`} />
      <Circle {...line} cx={cx} cy={cy + 2} r={6} />
      <Circle cx={cx} cy={cy + 2} r={2.5} fill={ink.muted} />
    </>
  );
}

/**
 * The opacity applies to the group, so head and shoulders fade as one shape.
 */
export const SvgPerson = ({
  cx,
  cy,
  r = 14,
  color = ink.muted,
}: GlyphProps & { r?: number; color?: string }) => (
  <G fill={color} opacity={0.5}>
    <Circle cx={cx} cy={cy - 0.3 * r} r={0.38 * r} />
    <Path
      d={`M${cx - 0.55 * r} ${cy + 0.5 * r}C${cx - 0.55 * r} ${cy + 0.1 * r} ${cx + 0.55 * r} ${cy + 0.1 * r} ${cx + 0.55 * r} ${cy + 0.5 * r}`}
    />
  </G>
);

/**
 * The lines sit at fixed depths, the last ending 14.5 below the top, so a much smaller height
 * would not hold them. The third is 4 shorter, like the end of a paragraph.
 */
export function SvgDocument({ cx, cy, w = 18, h = 22 }: GlyphProps & { w?: number; h?: number }) {
  const [x, y] = [cx - w / 2, cy - h / 2];
  return (
    <>
      <Rect x={x} y={y} width={w} height={h} rx={3} fill={ink.surface} stroke={ink.muted} strokeWidth={1.2} />
      {[5, 9, 13].map((down, line) => (
        <Rect
          key={down}
          x={x + 3}
          y={y + down}
          width={w - (line < 2 ? 6 : 10)}
          height={1.5}
          fill={ink.muted}
          opacity={0.5}
        />
      ))}
    </>
  );
}

export function SvgSpreadsheet({ cx, cy, w = 18, h = 18 }: GlyphProps & { w?: number; h?: number }) {
  const [x, y] = [cx - w / 2, cy - h / 2];
  // Four bars and their gaps fill the width less a margin of 2 on each side: at 18 wide a bar is
  // 2.5 and the step 3.5. Their heights are fixed, and the tallest, 14, needs a sheet at least 16
  // high. They double as keys and must differ.
  const bar = (w - 4) / 4 - 1;
  return (
    <>
      <Rect x={x} y={y} width={w} height={h} rx={3} fill={ink.bg} stroke={ink.muted} strokeWidth={1.2} />
      {[10, 6, 14, 8].map((high, index) => (
        <Rect
          key={high}
          x={x + 2 + index * (bar + 1)}
          y={y + h - 2 - high}
          width={bar}
          height={high}
          rx={1}
          fill={ink.accentMid}
        />
      ))}
    </>
  );
}

/**
 * Over one beat the outer ring grows from 36 to 79.2 and fades out, the middle one from 22 to 33,
 * while the dot keeps its size and only dims halfway. Each size is also a key, and each list of
 * moments must rise and match its opacities in length.
 */
const rings = [
  { size: 36, color: ink.accent, grows: 2.2, at: [0, 0.4, 1], opacity: [0.22, 0.1, 0] },
  { size: 22, color: ink.accentMid, grows: 1.5, at: [0, 0.7, 1], opacity: [0.18, 0.08, 0] },
  { size: 8, color: ink.brand, grows: 1, at: [0, 0.5, 1], opacity: [0.45, 0.3, 0.45] },
];

/** Beats on the control to press. */
const PulseOverlay = ({ x, y, pulse }: Place & { pulse: Animated.Value }) => (
  <View style={[styles.pulse, { left: x - 18, top: y - 18 }]}>
    {rings.map(({ size, color, grows, at, opacity }) => (
      <Animated.View
        key={size}
        style={{
          position: 'absolute',
          left: 18 - size / 2,
          top: 18 - size / 2,
          width: size,
          height: size,
          borderRadius: size / 2,
          backgroundColor: color,
          opacity: pulse.interpolate({ inputRange: at, outputRange: opacity }),
          transform: [{ scale: pulse.interpolate({ inputRange: [0, 1], outputRange: [1, grows] }) }],
        }}
      />
    ))}
  </View>
);

/**
 * The box is as large as the widest ring, and the overlay's 18s are half of it, so a change to one
 * means changing all. Touches pass through to what lies below.
 */
const styles = StyleSheet.create({
  pulse: { position: 'absolute', width: 36, height: 36, pointerEvents: 'none' },
});
