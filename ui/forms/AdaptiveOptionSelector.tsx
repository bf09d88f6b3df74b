import ChevronDown from 'lucide-react-native/icons/chevron-down';
import Plus from 'lucide-react-native/icons/plus';
import { type Ref, useId } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { innerFocusRing } from '@/ui/focusRing';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import type { RovingStop } from '@/ui/rovingFocus';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { FieldLabel } from './FieldLabel';
import { fieldLook } from './fieldLook';
import { OptionMenu } from './OptionMenu';
import { placeOptionMenu } from './optionMenuPlacement';
import type { SelectOption } from './selectOption';
import { TickBox } from './TickBox';
import { type FieldHandle, type FieldNotes, usePressedFieldNote } from './useFieldNote';
import { useMenuTrigger } from './useMenuTrigger';

export interface AdaptiveOptionSelectorProps extends FieldNotes {
  /** Above the field; it is then called so, too. */
  label?: string;
  required?: boolean;
  options: readonly SelectOption[];
  selectedKey?: string;
  /** A list, even an empty one, makes the selector multiple-choice. */
  selectedKeys?: readonly string[];
  onSelect?: (key: string) => void;
  onSelectionChange?: (keys: string[]) => void;
  placeholder?: string;
  accessibilityLabel?: string;
  minWidth?: number;
  disabled?: boolean;
  /** Offers to create an option from the search text; the caller adds and selects it. */
  allowCreate?: boolean;
  onCreateOption?: (label: string) => void;
  /** The low trigger of dense rows. */
  compact?: boolean;
  ref?: Ref<FieldHandle>;
}

export function AdaptiveOptionSelector({
  options,
  selectedKey,
  selectedKeys,
  onSelect,
  onSelectionChange,
  label,
  required,
  placeholder = 'Choose an option',
  accessibilityLabel = label ?? 'Choose an option',
  minWidth = 220,
  disabled = false,
  allowCreate = false,
  onCreateOption,
  compact = false,
  hint,
  error,
  ref,
}: AdaptiveOptionSelectorProps) {
  const { place, control, spoken, note } = usePressedFieldNote({ hint, error, ref });
  const { triggerRect, window, isOpen, openMenu, closeMenu } = useMenuTrigger(control);
  const say = useVisibleText();
  const textId = useId();
  const multiple = Array.isArray(selectedKeys);
  const activeKeys = selectedKeys ?? (selectedKey === undefined ? [] : [selectedKey]);
  const selected = options.filter((option) => activeKeys.includes(option.key));

  const text = triggerText(selected, multiple, say) ?? placeholder;

  function choose(key: string) {
    if (!multiple) {
      closeMenu();
      onSelect?.(key);
      return;
    }
    const others = activeKeys.filter((activeKey) => activeKey !== key);
    onSelectionChange?.(activeKeys.includes(key) ? others : [...others, key]);
  }

  return (
    <View ref={place} style={[styles.place, { minWidth }]}>
      {label ? <FieldLabel label={label} required={required} /> : null}
      <Tappable
        ref={control}
        {...spoken}
        aria-label={accessibilityLabel}
        shows={{ text, nativeID: textId }}
        aria-expanded={isOpen}
        {...opensDialog}
        disabled={disabled}
        onPress={openMenu}
        hitSlop={compact ? 5 : undefined}
        hoveredStyle={styles.triggerHovered}
        style={[
          styles.trigger,
          compact && styles.triggerCompact,
          !!error && fieldLook.wrong,
          disabled && styles.triggerDisabled,
        ]}
      >
        <AppText
          translate={!selected.some(({ isName }) => isName)}
          nativeID={textId}
          numberOfLines={compact ? 1 : 2}
          style={[
            styles.triggerText,
            compact && styles.triggerTextCompact,
            selected.length === 0 && atoms.muted,
          ]}
        >
          {text}
        </AppText>
        <ChevronDown size={compact ? 13 : 18} color={colors.textMuted} strokeWidth={2.2} />
      </Tappable>
      {note}
      <OptionMenu
        name={accessibilityLabel}
        visible={isOpen}
        placement={placeOptionMenu({
          window,
          trigger: triggerRect,
          minWidth: Math.max(220, minWidth),
          heightLimits: [210, 360],
          roomWanted: 300,
        })}
        options={options}
        canAdd={allowCreate}
        onClose={closeMenu}
        renderOption={(option, stop) => (
          <OptionRow
            stop={stop}
            option={option}
            active={activeKeys.includes(option.key)}
            multiple={multiple}
            onPress={() => choose(option.key)}
          />
        )}
        renderAfterOptions={(search) =>
          allowCreate && canCreateOption(options, search) ? (
            <CreateRow
              label={search.trim()}
              onPress={() => {
                closeMenu();
                onCreateOption?.(search.trim());
              }}
            />
          ) : null
        }
        footer={
          multiple ? (
            <Tappable onPress={closeMenu} pressedStyle={styles.donePressed} style={styles.done}>
              <AppText style={styles.doneLabel}>
                {say('Done')}
                {' · '}
                {say(`${activeKeys.length} selected`)}
              </AppText>
            </Tappable>
          ) : null
        }
      />
    </View>
  );
}

function triggerText(
  selected: readonly SelectOption[],
  multiple: boolean,
  say: (text: string) => string,
): string | undefined {
  if (multiple && selected.length > 2) return `${selected.length} selected`;
  if (multiple && selected.length === 2)
    return selected.map(({ isName, label }) => (isName ? label : say(label))).join(', ');
  return selected[0]?.label;
}

/**
 * Answers whether a new option can be made. Only one of the same name stands in the way; one that merely
 * contains the text doesn't.
 */
function canCreateOption(options: readonly SelectOption[], search: string): boolean {
  const label = search.trim().toLocaleLowerCase();
  return label !== '' && options.every((option) => option.label.trim().toLocaleLowerCase() !== label);
}

interface OptionRowProps {
  stop: RovingStop;
  option: SelectOption;
  active: boolean;
  multiple: boolean;
  onPress: () => void;
}

function OptionRow({ stop, option, active, multiple, onPress }: OptionRowProps) {
  return (
    <Tappable
      {...stop}
      role={multiple ? 'checkbox' : 'radio'}
      aria-checked={active}
      onPress={onPress}
      hoveredStyle={!active && atoms.softer}
      style={[styles.row, innerFocusRing, active && atoms.soft]}
    >
      <TickBox checked={active} round={!multiple} />
      <View style={atoms.fill}>
        <AppText translate={!option.isName} style={[styles.rowLabel, active && styles.rowLabelActive]}>
          {option.label}
        </AppText>
        {option.description ? <AppText style={styles.rowDescription}>{option.description}</AppText> : null}
      </View>
    </Tappable>
  );
}

function CreateRow({ label, onPress }: { label: string; onPress: () => void }) {
  const t = useKeyedText();
  return (
    <Tappable
      aria-label={fillText('Add {name}', { name: label })}
      onPress={onPress}
      hoveredStyle={atoms.softer}
      style={styles.row}
    >
      <Plus size={18} color={colors.brand} strokeWidth={2.6} />
      <AppText style={styles.createLabel}>
        {t('add_option')}
        {` “${label}”`}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  place: { width: '100%', maxWidth: 560, gap: 5 },
  trigger: {
    ...fieldLook.box,
    minHeight: sizing.inputHeight,
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
  },
  triggerHovered: { borderColor: colors.hover },
  triggerCompact: { minHeight: 34, gap: 4, paddingHorizontal: spacing.sm, borderRadius: radii.sm },
  triggerDisabled: { opacity: 0.55 },
  triggerText: {
    flex: 1,
    minWidth: 0,
    color: colors.text,
    fontSize: fontSize.body,
    fontWeight: fontWeight.medium,
  },
  triggerTextCompact: { fontSize: 12, lineHeight: 15 },
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: spacing.sm,
    paddingVertical: 6,
    borderRadius: 10,
  },
  rowLabel: { color: colors.text, fontSize: fontSize.body, lineHeight: 18, fontWeight: fontWeight.medium },
  rowLabelActive: { color: colors.brand, fontWeight: fontWeight.bold },
  rowDescription: { color: colors.textMuted, fontSize: fontSize.caption, lineHeight: 15 },
  createLabel: {
    flexShrink: 1,
    color: colors.brand,
    fontSize: fontSize.body,
    fontWeight: fontWeight.semibold,
  },
  done: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    margin: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.brand,
  },
  donePressed: { opacity: 0.84 },
  doneLabel: { color: colors.textOnBrand, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
});
