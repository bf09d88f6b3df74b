/*
 * Edits the questions of a dish inside its form. The form holds two lists: `groups`, the questions
 * that exist, and `asks`, the ids of those this dish asks. Ticking a row alters `asks` alone,
 * while GroupFields alters the question itself; both go back through the form's `change`, and the
 * new values come down again with the next render. The only state kept here is which question is
 * open for editing.
 */
import Pencil from 'lucide-react-native/icons/pencil';
import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { newOption, type TypedDish, type TypedGroup } from '@/apps/korvel/services/kitchen/menu/dish';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors } from '@/ui/tokens';
import { GroupFields } from './GroupFields';

interface ChoiceFieldsProps {
  form: Form<TypedDish>;
  scope: BranchScope;
  disabled: boolean;
}

/**
 * Edits what the till asks when somebody orders the dish. A question is made once, and ticked where it is
 * asked.
 */
export function ChoiceFields({ form, scope, disabled }: ChoiceFieldsProps) {
  // `change` is given only the fields that differ, each as a new array; the arrays in `values` are
  // copied, not altered in place.
  const { values, errors, change } = form;
  const { groups, asks, recipe } = values;
  // Holds one id, so at most one question is open at a time; undefined means that all are closed.
  const [openedId, setOpenedId] = useState<string>();
  // Names follow the order of `asks`, the order of ticking, not that of the rows. An id without a
  // group, or a group without a name, becomes an empty array, which flatMap drops: with asks a, b
  // and c, where a is “Size”, b is unnamed and c is not found, the result is just “Size”.
  const asked = asks.flatMap((id) => groups.find((group) => group.id === id)?.name || []);

  // Makes a blank question, ticks it for this dish and opens it for editing.
  function add() {
    // The id is made here, before anything is saved, because `asks` and the open row both need it
    // at once. `isChanged` marks the question as edited from the start, as the editor does on each
    // later change.
    const group: TypedGroup = {
      id: newUuid(),
      name: '',
      selection: 'single',
      required: false,
      options: [newOption(), newOption()],
      isChanged: true,
    };
    // Both lists go in one call, so the form never holds an id in `asks` whose question is not yet
    // in `groups`.
    change({ groups: [...groups, group], asks: [...asks, group.id] });
    // Replaces the id of a question that was open, so that one closes.
    setOpenedId(group.id);
  }
  // With no named question asked, the header falls back to sample wording. An error on `groups`
  // shows twice: as a mark on the section and as a message under the rows.
  return (
    <EditorSection
      title="What guests choose"
      description={asked.length > 0 ? asked.join(' · ') : 'Milk, sugar, add-ons'}
      isWrong={Boolean(errors.groups)}
    >
      {groups.map((group) => {
        // The name may be empty while a question is being written; the row and its edit button
        // then both say “New question”. Unnamed options are left out of the caption, so a fresh
        // question with two blank options shows an empty one.
        const { id, name, options } = group;
        const isOpen = id === openedId;
        // The row is keyed by id, so typing a new name keeps the same row and its open editor.
        // Unticking only takes the id out of `asks`; the question stays in the list, and ticking
        // it again puts it last in the order asked. An edit from GroupFields is a partial one,
        // laid over the matching question and flagged with `isChanged`, while the other questions
        // keep their objects and flags.
        return (
          <View key={id} style={atoms.gapSm}>
            <View style={atoms.line}>
              <View style={atoms.fill}>
                <CheckRow
                  label={name || 'New question'}
                  checked={asks.includes(id)}
                  disabled={disabled}
                  onChange={(isAsked) =>
                    change({ asks: isAsked ? [...asks, id] : asks.filter((other) => other !== id) })
                  }
                />
                <AppText translate={false} muted variant="caption" numberOfLines={1} style={styles.options}>
                  {options.flatMap((option) => option.name || []).join(', ')}
                </AppText>
              </View>
              {disabled ? null : (
                <Tappable
                  aria-label={fillText('Change {name}', { name: name || 'New question' })}
                  aria-expanded={isOpen}
                  onPress={() => setOpenedId(isOpen ? undefined : id)}
                  style={[styles.edit, isOpen && atoms.soft]}
                >
                  <Pencil size={18} color={colors.brand} />
                </Tappable>
              )}
            </View>
            {isOpen ? (
              <GroupFields
                group={group}
                ingredients={recipe.lines}
                scope={scope}
                onChange={(part) =>
                  change({
                    groups: groups.map((other) =>
                      other.id === id ? { ...other, ...part, isChanged: true } : other,
                    ),
                  })
                }
              />
            ) : null}
          </View>
        );
      })}
      {errors.groups ? <AppText style={atoms.danger}>{errors.groups}</AppText> : null}
      {disabled ? null : (
        <KitButton
          compact
          tone="secondary"
          label="New question"
          icon={<Plus size={16} color={colors.brand} />}
          onPress={add}
          style={styles.add}
        />
      )}
    </EditorSection>
  );
}

/**
 * The edit button is a circle as long as the radius, 22, is half of its width and height of 44.
 */
const styles = StyleSheet.create({
  options: { marginLeft: 30 },
  edit: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  add: { alignSelf: 'flex-start' },
});
