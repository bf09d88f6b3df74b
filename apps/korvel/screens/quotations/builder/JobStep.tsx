import ArrowUp from 'lucide-react-native/icons/arrow-up';
import Plus from 'lucide-react-native/icons/plus';
import Trash2 from 'lucide-react-native/icons/trash-2';
import { useState } from 'react';
import { View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { PlenboQuotationGroup } from '@/apps/korvel/offline/orders/quotations/quotation';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { sumsOfGroup } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import {
  changeGroup,
  type GroupFields,
  newGroup,
  removeGroup,
} from '@/apps/korvel/services/quotations/draftEdits';
import { reorderQuotationGroups } from '@/apps/korvel/services/quotations/quotationMath';
import {
  loadPlenboEquipmentPresets,
  savePlenboEquipmentPreset,
} from '@/apps/korvel/services/quotations/quotationPresets';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { DiscountFields } from './DiscountFields';
import type { StepProps } from './stepProps';

/** The machines and jobs that the quotation is about. */
export function JobStep({ writing }: Pick<StepProps, 'writing'>) {
  const { groups, branchId } = writing.draft;
  const presets = useLoaded({ of: branchId, load: () => loadPlenboEquipmentPresets(branchId) });
  const add = (fields?: GroupFields) =>
    writing.change((draft) => ({ ...draft, groups: [...draft.groups, newGroup(draft.groups, fields)] }));
  return (
    <>
      {groups.map((group, index) => (
        <Job key={group.id} group={group} isFirst={index === 0} writing={writing} onKept={presets.again} />
      ))}
      <KitButton
        tone={groups.length === 0 ? 'primary' : 'secondary'}
        label="Add equipment or job"
        icon={<Plus size={18} color={groups.length === 0 ? colors.textOnBrand : colors.brand} />}
        onPress={() => add()}
      />
      {presets.value && presets.value.length > 0 ? (
        <View style={atoms.gapSm}>
          <AppText muted style={atoms.semibold}>
            From earlier quotations
          </AppText>
          <View style={atoms.wrap}>
            {presets.value.map(({ id, savedAt: _, ...equipment }) => (
              <KitButton
                key={id}
                compact
                tone="secondary"
                label={equipment.name}
                onPress={() => add(equipment)}
              />
            ))}
          </View>
        </View>
      ) : null}
    </>
  );
}

const FIELDS = [
  ['brand', 'Brand'],
  ['model', 'Model'],
  ['serialNumber', 'Serial number'],
] as const;

interface JobProps extends Pick<StepProps, 'writing'> {
  group: PlenboQuotationGroup;
  isFirst: boolean;
  onKept: () => void;
}

function Job({ group, isFirst, writing, onKept }: JobProps) {
  const { id, name, lines, discount, notes = '', repairDate = '' } = group;
  const { branchId } = writing.draft;
  const mayDiscount = useCan(quotationRights.write);
  const [isNew] = useState(() => name === 'New Equipment / Job');
  const { action, act } = useAction<'keep'>(sayFailure('This was not saved.'));
  const set = (fields: GroupFields) => writing.change((draft) => changeGroup(draft, id, fields));
  async function remove() {
    const isSure =
      lines.length === 0 ||
      (await confirm({
        title: fillText('Remove {name}', { name }),
        message: fillText('Its {count} lines are removed, too.', { count: lines.length }),
        confirmLabel: 'Remove',
        destructive: true,
      }));
    if (isSure) writing.change((draft) => removeGroup(draft, id));
  }
  const { subtotal, lineDiscountTotal } = sumsOfGroup(group);
  return (
    <KitSectionCard>
      <View style={atoms.gapMd}>
        <View style={atoms.line}>
          <View style={atoms.fill}>
            <TextField
              label="Equipment or job"
              autoFocus={isNew}
              selectTextOnFocus={isNew}
              value={name}
              onChangeText={(typed) => set({ name: typed })}
            />
          </View>
          {isFirst ? null : (
            <KitIconButton
              aria-label={fillText('Move {name} up', { name })}
              icon={<ArrowUp size={18} color={colors.brandDark} />}
              onPress={() =>
                writing.change((draft) => ({
                  ...draft,
                  groups: reorderQuotationGroups(draft.groups, id, -1),
                }))
              }
            />
          )}
          <KitIconButton
            aria-label={fillText('Remove {name}', { name })}
            icon={<Trash2 size={18} color={colors.danger} />}
            onPress={remove}
          />
        </View>
        <View style={atoms.wrapMd}>
          {FIELDS.map(([field, label]) => (
            <View key={field} style={third}>
              <TextField
                label={label}
                value={group[field] ?? ''}
                onChangeText={(typed) => set({ [field]: typed || undefined })}
              />
            </View>
          ))}
        </View>
        <View style={atoms.wrapMd}>
          <View style={third}>
            <DateInput
              label="Repair date"
              value={repairDate}
              onChange={(day) => set({ repairDate: day || undefined })}
            />
          </View>
          <View style={twoThirds}>
            <TextField
              label="What is wrong, what is to be done"
              value={notes}
              onChangeText={(typed) => set({ notes: typed || undefined })}
            />
          </View>
        </View>
        {mayDiscount && subtotal > 0 ? (
          <View style={atoms.gapSm}>
            <DiscountFields
              label="Discount on this job"
              name={fillText('Discount on {name}', { name })}
              base={subtotal - lineDiscountTotal}
              discount={discount}
              onChange={(next) => set({ discount: next })}
            />
          </View>
        ) : null}
        <KitButton
          compact
          tone="quiet"
          label="Keep for other quotations"
          busy={action === 'keep'}
          disabled={!name.trim()}
          onPress={() =>
            act('keep', async () => {
              await savePlenboEquipmentPreset(branchId, group);
              onKept();
            })
          }
        />
      </View>
    </KitSectionCard>
  );
}

const third = { flexGrow: 1, flexBasis: 140 } as const;
const twoThirds = { flexGrow: 2, flexBasis: 240 } as const;
