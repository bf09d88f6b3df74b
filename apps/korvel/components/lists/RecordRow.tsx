import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { Platform, StyleSheet, View } from 'react-native';
import { textOf } from '@/apps/korvel/services/printing/exportTable';
import { joined } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TickBox } from '@/ui/forms/TickBox';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { COLUMN_GAP, leastWidthOf, type RecordColumn } from './recordColumns';
import { SwipedRow } from './SwipedRow';
import type { Selection } from './useSelection';

const cellStyle = <R,>(column: RecordColumn<R>) => [
  styles.cell,
  { flexGrow: column.share ?? 1, minWidth: leastWidthOf(column) },
  column.isNumber && styles.number,
];

export function ColumnTitles<R>({
  columns,
  isSelecting,
  asideWidth,
}: {
  columns: readonly RecordColumn<R>[];
  isSelecting: boolean;
  asideWidth: number;
}) {
  return (
    <View style={[styles.record, styles.line, styles.titles]}>
      {isSelecting ? <View style={styles.tick} /> : null}
      <View style={styles.cells}>
        {columns.map((column) => (
          <View key={column.title} style={cellStyle(column)}>
            <AppText numberOfLines={2} style={styles.title}>
              {column.title}
            </AppText>
          </View>
        ))}
      </View>
      <View style={{ width: asideWidth }} />
    </View>
  );
}

interface TableCellsProps<R> {
  columns: readonly RecordColumn<R>[];
  folded: readonly RecordColumn<R>[];
  record: R;
}

function TableCells<R>({ columns, folded, record }: TableCellsProps<R>) {
  const say = useVisibleText();
  const below = joined(
    ...folded.map((column) =>
      column.foldedText ? say(column.foldedText(record)) : textOf(column, record, say),
    ),
  );
  return columns.map((column) => {
    const isFirst = column === columns[0];
    const drawn = column.draw?.(record, isFirst ? below : '');
    return (
      <View key={column.title} style={cellStyle(column)}>
        {drawn ? (
          <View style={styles.drawn}>{drawn}</View>
        ) : (
          <AppText
            translate="dates"
            numberOfLines={2}
            style={[styles.text, column.isNumber && styles.digits]}
          >
            {textOf(column, record, say)}
          </AppText>
        )}
        {isFirst && below && !drawn ? (
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {below}
          </AppText>
        ) : null}
      </View>
    );
  });
}

function Card<R>({
  columns,
  record,
  isWhole,
}: {
  columns: readonly RecordColumn<R>[];
  record: R;
  /** Nothing opens that would say the rest. */
  isWhole: boolean;
}) {
  const say = useVisibleText();
  const [first, ...others] = columns;
  const right = others.find(({ inCard }) => inCard === 'right');
  const chip = others.find(({ inCard }) => inCard === 'chip');
  const texts = others.filter(({ inCard }) => !inCard).map((column) => textOf(column, record, say));
  return (
    <KitListRow
      translate={false}
      title={first ? textOf(first, record) : ''}
      subtitle={texts.filter(Boolean).join(' · ')}
      right={right && textOf(right, record)}
      chip={chip?.draw?.(record, '')}
      wraps={isWhole}
      detailLines={2}
      last
    />
  );
}

export interface RecordRowProps<R extends { id: string }> {
  record: R;
  columns: readonly RecordColumn<R>[];
  /** Columns that the table has no room for. */
  folded?: readonly RecordColumn<R>[];
  isTable: boolean;
  /** Stands in place of the columns where there is no table. */
  card?: (record: R) => ReactNode;
  onOpen?: (record: R) => void;
  /** The record's details stand beside the list. */
  isOpen?: boolean;
  selection?: Selection;
  /** The card has a place of its own where it is selected. */
  selectsInCard?: boolean;
  /**
   * There are no tick boxes until one is selected, as they leave a phone's names no room: a long press
   * selects, or a swipe.
   */
  isHeld?: boolean;
  /** Where it is held, its tick covers the picture that the card begins with. */
  hasPicture?: boolean;
  /** Called when a finger swipes the record to the left. To the right, a swipe selects it. */
  onSwipe?: (record: R) => void;
  /** Buttons of the row's own, at its right. */
  aside?: (record: R) => ReactNode;
  /**
   * The width of the widest buttons, so that a table's columns stand below each other where only some records
   * have any.
   */
  asideWidth: number;
  onAsideWidth: (width: number) => void;
  /** Under it: what can be done with a record that stands open. */
  below?: (record: R) => ReactNode;
}

/** A browser's window may be narrow on a laptop, too, and no key holds a row. */
const hasKeys = Platform.OS === 'web';

interface TickProps {
  isSelected: boolean;
  /** The box shows itself to whoever comes to it by the keyboard, and to readers of the page. */
  isUnseen?: boolean;
  /** The box lies on the picture of the card. */
  isOnPicture?: boolean;
  name: string;
  onPress: () => void;
}

function Tick({ isSelected, isUnseen = false, isOnPicture = false, name, onPress }: TickProps) {
  const [isReached, setIsReached] = useState(false);
  return (
    <Tappable
      role="checkbox"
      aria-checked={isSelected}
      aria-label={name}
      onPress={onPress}
      onFocus={() => setIsReached(true)}
      onBlur={() => setIsReached(false)}
      style={[
        styles.tick,
        isOnPicture && [styles.onPicture, isSelected && atoms.soft],
        isUnseen && !isReached && styles.unseen,
      ]}
    >
      <TickBox checked={isSelected} size={22} />
    </Tappable>
  );
}

interface RowButtonsProps {
  minWidth: number;
  onWidth: (width: number) => void;
  children: ReactNode;
}

/** The buttons at the right of a table's row. */
function RowButtons({ minWidth, onWidth, children }: RowButtonsProps) {
  const buttons = useRef<View & { getBoundingClientRect?(): { width: number } }>(null);
  const tell = useEffectEvent(onWidth);
  // `onLayout` tells their width once they are on the screen: the columns beside them would move under the finger.
  useLayoutEffect(() => {
    const width = buttons.current?.getBoundingClientRect?.().width;
    if (width) tell(width);
  }, []);
  return (
    <View style={[styles.aside, { minWidth }]}>
      <View
        ref={buttons}
        onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}
        style={styles.buttons}
      >
        {children}
      </View>
    </View>
  );
}

/** One record: a line of the table where there is room for one, else a card. */
export function RecordRow<R extends { id: string }>(props: RecordRowProps<R>) {
  const { record, columns, isTable, card, onOpen, isOpen, selection, selectsInCard, isHeld, hasPicture } =
    props;
  const {
    folded = [],
    aside,
    asideWidth,
    onAsideWidth,
    below,
    onSwipe = isHeld ? onOpen : undefined,
  } = props;
  const say = useVisibleText();
  const [first] = columns;
  const name = first ? textOf(first, record) : '';
  const isSelected = selection?.ids.has(record.id) ?? false;
  const content = isTable ? (
    <TableCells columns={columns} folded={folded} record={record} />
  ) : (
    (card?.(record) ?? <Card columns={columns} record={record} isWhole={!onOpen} />)
  );
  const contentStyle = isTable ? styles.cells : styles.card;
  const row = (
    <>
      {selection && !selectsInCard && (!isHeld || selection.ids.size > 0 || hasKeys) ? (
        <Tick
          isSelected={isSelected}
          isUnseen={isHeld && selection.ids.size === 0}
          isOnPicture={isHeld && hasPicture}
          name={`${say('Select')} ${name}`}
          onPress={() => selection.toggle(record.id)}
        />
      ) : null}
      {onOpen ? (
        <Tappable
          aria-label={isTable ? name : undefined}
          aria-current={isOpen || undefined}
          onPress={() => onOpen(record)}
          onLongPress={isHeld ? () => selection?.toggle(record.id) : undefined}
          hoveredStyle={styles.hovered}
          style={contentStyle}
        >
          {content}
        </Tappable>
      ) : (
        <View style={contentStyle}>{content}</View>
      )}
      {aside && isTable ? (
        <RowButtons minWidth={asideWidth} onWidth={onAsideWidth}>
          {aside(record)}
        </RowButtons>
      ) : (
        aside?.(record)
      )}
    </>
  );
  return (
    <View style={[styles.record, (isSelected || isOpen) && atoms.soft]}>
      {isOpen ? <View style={atoms.openEdge} /> : null}
      <View style={styles.line}>
        {selection && onSwipe ? (
          <SwipedRow
            isSelected={isSelected}
            onSelect={() => selection.toggle(record.id)}
            onOpen={() => onSwipe(record)}
          >
            {row}
          </SwipedRow>
        ) : (
          row
        )}
      </View>
      {below?.(record)}
    </View>
  );
}

const TICK_WIDTH = 48;

/** Answers what a row of this width leaves its columns. */
export const roomOfCells = (width: number, isSelecting: boolean, asideWidth: number): number =>
  width - (isSelecting ? TICK_WIDTH : 0) - asideWidth - 2 * spacing.lg;

const styles = StyleSheet.create({
  record: { borderBottomWidth: 1, borderBottomColor: colors.border },
  line: { flexDirection: 'row', alignItems: 'stretch' },
  hovered: { backgroundColor: colors.surfaceSubtle },
  tick: { width: TICK_WIDTH, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  onPicture: {
    position: 'absolute',
    zIndex: 1,
    left: 0,
    top: 0,
    bottom: 0,
    width: 64,
    backgroundColor: colors.surface,
  },
  unseen: { position: 'absolute', opacity: 0, pointerEvents: 'none' },
  aside: { alignItems: 'flex-end' },
  buttons: { flexGrow: 1, flexDirection: 'row' },
  card: { flex: 1, minWidth: 0, paddingHorizontal: spacing.md },
  cells: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: COLUMN_GAP,
    minHeight: 48,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
  },
  cell: { flexBasis: 0, alignItems: 'flex-start' },
  number: { alignItems: 'flex-end' },
  // A long name ends in dots, not on top of the next column.
  drawn: { maxWidth: '100%' },
  text: { fontSize: fontSize.body, lineHeight: 18 },
  digits: { fontVariant: ['tabular-nums'], textAlign: 'right' },
  titles: { backgroundColor: colors.surfaceSubtle },
  title: { color: colors.textMuted, fontSize: fontSize.caption, fontWeight: fontWeight.semibold },
});
