/*
 * Lists the recipe versions of one dish and lets a person put another one into force. The versions
 * are loaded for the dish, and the section stays hidden until there are at least two. Choosing one
 * goes through a confirmation, then the activation, and then onChanged, so the owner of the form
 * can react to a recipe it doesn't show yet.
 */
import { StyleSheet, View } from 'react-native';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { activationsOf } from '@/apps/korvel/offline/inventory/recipes/recipeInForce';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { formatQuantity } from '@/apps/korvel/screens/inventory/stockWords';
import { activateRecipeVersion, listRecipes } from '@/apps/korvel/services/inventory/recipes/recipeService';
import { confirm } from '@/platform/device/dialogs';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/**
 * Looked up by a version's status and spread straight into the chip, so a status added to the
 * records needs an entry here to have a label and a tone.
 */
const statuses = {
  draft: { label: 'Draft', tone: 'neutral' },
  scheduled: { label: 'Scheduled', tone: 'info' },
  active: { label: 'In use', tone: 'success' },
  archived: { label: 'Earlier recipe', tone: 'neutral' },
} as const;

interface RecipeVersionsProps {
  scope: BranchScope;
  productId: string;
  disabled: boolean;
  /** Called when the dish is made in another way than the form shows. */
  onChanged: () => void;
}

/** How a dish was made before, and how it will be: any of it can be put into force at once. */
export function RecipeVersions({ scope, productId, disabled, onChanged }: RecipeVersionsProps) {
  // The action value is the id of the version being activated, which lets just that row's button
  // show as busy.
  const { action, act } = useAction<string>(sayFailure('This was not saved.'));
  // The empty default makes loading look like having no versions, so nothing is drawn until the
  // list has arrived.
  const { value: versions = [] } = useLoaded({
    of: { ...scope, productId },
    domains: ['operations'],
    load: () => listRecipes(scope, productId),
  });
  const next = versions.find(({ status }) => status === 'scheduled');
  // A single version leaves nothing to choose between. The return has to stay below the hooks,
  // which must run on every render.
  if (versions.length < 2) return null;

  const use = (recipeId: string, name: string) =>
    act(recipeId, async () => {
      const agreed = await confirm({
        title: 'Use this recipe now?',
        message: fillText('From the next order on, {recipe} is what the dish takes out of stock.', {
          recipe: name,
        }),
        confirmLabel: 'Use now',
      });
      // Declining ends here, with nothing saved and the form not told.
      if (!agreed) return;
      // Awaited before onChanged: if the activation fails, the error leaves this function and the
      // form is not told of a change that didn't happen.
      await activateRecipeVersion({ ...scope, recipeId });
      onChanged();
    });

  // A version can be put into force more than once, so the last activation counts: with one from
  // the 1st and another from the 9th, the 9th is shown. A version without activations falls back
  // to when it was created. Only the first part of the formatted time is used.
  const startOf = (version: (typeof versions)[number]) =>
    saleTimeText(activationsOf(version).at(-1)?.from ?? version.createdAt)[0];

  return (
    <EditorSection
      title="Recipe versions"
      description={
        next
          ? fillText('A new recipe applies from {date}', { date: startOf(next) })
          : fillText('{count} versions', { count: versions.length })
      }
    >
      {versions.map((version) => {
        const { id, sizeLabel, version: number, components, status } = version;
        // Size and number together, such as "Large v3", since versions of several sizes can share
        // this list. The confirmation uses the same name, so people can match it to the row.
        const name = `${sizeLabel} v${number}`;
        // The version in use has no button, and neither does a row in a disabled form. A scheduled
        // version does have one, which brings it into force ahead of its date.
        return (
          <View key={id} style={styles.version}>
            <View style={atoms.words}>
              <AppText translate={false} style={atoms.semibold}>
                {`${name} · ${startOf(version)}`}
              </AppText>
              <AppText translate={false} muted variant="caption" numberOfLines={2}>
                {components
                  .map(
                    ({ ingredientName, quantity, unit }) =>
                      `${ingredientName} ${formatQuantity(quantity)} ${countedUnit(quantity, unit)}`,
                  )
                  .join(', ')}
              </AppText>
            </View>
            {status === 'active' || disabled ? (
              <KitStatusChip {...statuses[status]} />
            ) : (
              <View style={styles.other}>
                <KitStatusChip {...statuses[status]} />
                <KitButton
                  compact
                  tone="secondary"
                  label="Use now"
                  busy={action === id}
                  onPress={() => use(id, name)}
                />
              </View>
            )}
          </View>
        );
      })}
    </EditorSection>
  );
}

const styles = StyleSheet.create({
  version: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  other: { alignItems: 'flex-end', gap: spacing.xs },
});
