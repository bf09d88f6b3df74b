/*
 * Edits the names and prices of a dish's sizes directly in the dish form, keeping no state of its
 * own. The first size is the dish itself, stored in sizeName and price, while sizes holds just the
 * additional ones. Both kinds are drawn by the same row helper, which reports a partial change
 * that is then written to the matching place.
 */
import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { StyleSheet, View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { readNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import type { TypedDish, TypedSize } from '@/apps/korvel/services/kitchen/menu/dish';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors } from '@/ui/tokens';

const peso = <AppText muted>₱</AppText>;

/** One dish in several sizes: each has a price, and its tile at the till. */
export function SizeFields({ form, disabled }: { form: Form<TypedDish>; disabled: boolean }) {
  const { values, errors, change } = form;
  const { sizes, sizeName, price } = values;
  // Joins the dish's own size with the others for the summary. One entry in sizes therefore means
  // two sizes on offer.
  const all = [{ name: sizeName, price }, ...sizes];
  // Merges the changed part into the size with this id and leaves the others as they are, so a
  // recipe the size has of its own survives a new name or price.
  const changeSize = (id: string, part: Partial<TypedSize>) =>
    change({ sizes: sizes.map((size) => (size.id === id ? { ...size, ...part } : size)) });
  // An empty key marks the dish's own size, which can't be removed and doesn't take the focus. An
  // added size has an id as key and takes the focus when its row appears without a name. The cost
  // parameter carries the selling price as typed.
  const row = (key: string, name: string, cost: string, onChange: (part: Partial<TypedSize>) => void) => (
    <View key={key} style={atoms.line}>
      <View style={styles.name}>
        <TextField
          aria-label="Size name"
          placeholder="e.g. Large"
          value={name}
          disabled={disabled}
          autoFocus={key !== '' && name === ''}
          onChangeText={(text) => onChange({ name: text })}
        />
      </View>
      <View style={atoms.fill}>
        <TextField
          aria-label={fillText('Price of {name}', { name })}
          placeholder="0.00"
          inputMode="decimal"
          left={peso}
          value={cost}
          disabled={disabled}
          onChangeText={(text) => onChange({ price: text })}
        />
      </View>
      {key && !disabled ? (
        <Tappable
          aria-label={fillText('Remove {name}', { name })}
          onPress={() => change({ sizes: sizes.filter(({ id }) => id !== key) })}
          style={styles.remove}
        >
          <X size={18} color={colors.textMuted} />
        </Tappable>
      ) : (
        <View style={styles.remove} />
      )}
    </View>
  );
  // The dish's own row appears only once there is a second size; before that, the summary just
  // says "One size". Its changes are spread conditionally, so typing a name sends sizeName alone
  // and doesn't overwrite the price with undefined. A price that is empty or unreadable counts as
  // 0 in the summary. A new size gets its id at once, so its row can be found and edited before
  // anything is saved.
  return (
    <EditorSection
      title="Sizes"
      description={
        sizes.length > 0
          ? all.map((size) => `${size.name} ${formatPeso(readNumber(size.price) || 0)}`).join(' · ')
          : 'One size'
      }
      isWrong={Boolean(errors.sizes)}
    >
      {sizes.length > 0
        ? row('', sizeName, price, (part) =>
            change({
              ...(part.name !== undefined && { sizeName: part.name }),
              ...(part.price !== undefined && { price: part.price }),
            }),
          )
        : null}
      {sizes.map((size) => row(size.id, size.name, size.price, (part) => changeSize(size.id, part)))}
      {errors.sizes ? <AppText style={atoms.danger}>{errors.sizes}</AppText> : null}
      {disabled ? null : (
        <KitButton
          compact
          tone="secondary"
          label="Add a size"
          icon={<Plus size={16} color={colors.brand} />}
          onPress={() => change({ sizes: [...sizes, { id: newUuid(), name: '', price: '' }] })}
          style={styles.add}
        />
      )}
    </EditorSection>
  );
}

/**
 * The remove style also sizes the blank that stands in for a missing button, which keeps the name
 * and price fields aligned across rows.
 */
const styles = StyleSheet.create({
  name: { flex: 1.3, minWidth: 0 },
  remove: { width: 32, height: 44, alignItems: 'center', justifyContent: 'center' },
  add: { alignSelf: 'flex-start' },
});
