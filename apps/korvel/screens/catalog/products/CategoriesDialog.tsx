import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { View } from 'react-native';
import { ArchiveButton } from '@/apps/korvel/components/catalog/ArchiveButton';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { categoryService } from '@/apps/korvel/services/catalog/categoryService';
import {
  ensureGeneralCategory,
  GENERAL_CATEGORY_NAME,
  isCategoryNamed,
  KG_PRODUCT_CATEGORY_NAME,
} from '@/apps/korvel/services/catalog/generalCategory';
import { fillText } from '@/platform/values/filledText';
import { sayName } from '@/platform/values/sayOnPaper';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors } from '@/ui/tokens';

interface CategoriesDialogProps {
  scope: BranchScope;
  categories: readonly CatalogCategory[];
  onClose: () => void;
}

/** Every branch has them, whatever happens to the others. */
const isFixed = ({ name }: CatalogCategory) =>
  [GENERAL_CATEGORY_NAME, KG_PRODUCT_CATEGORY_NAME].some((fixed) => isCategoryNamed(name, fixed));

/** The shelves of a shop: added, called otherwise, and taken away. */
export function CategoriesDialog({ scope, categories, onClose }: CategoriesDialogProps) {
  const [opened, setOpened] = useState<{ category?: CatalogCategory }>();
  const mayAdd = useCan('products.create');
  return (
    <KeyboardSafeFormModal
      visible
      title="Categories"
      maxWidth={520}
      preferredHeight="content"
      onClose={onClose}
      footer={
        mayAdd ? (
          <KitButton
            label="Add category"
            icon={<Plus size={18} color={colors.textOnBrand} />}
            onPress={() => setOpened({})}
            style={atoms.grow}
          />
        ) : null
      }
    >
      <View>
        {categories.length === 0 ? <LoadingSpinner /> : null}
        {categories.map((category, index) => (
          <KitListRow
            key={category.id}
            translate={false}
            title={sayName(category.name)}
            last={index === categories.length - 1}
            onPress={isFixed(category) ? undefined : () => setOpened({ category })}
          />
        ))}
      </View>
      {opened ? (
        <CategoryForm
          scope={scope}
          category={opened.category}
          others={categories.filter(({ id }) => id !== opened.category?.id)}
          onClose={() => setOpened(undefined)}
        />
      ) : null}
    </KeyboardSafeFormModal>
  );
}

interface CategoryFormProps {
  scope: BranchScope;
  /** Absent: a new one. */
  category?: CatalogCategory;
  others: readonly CatalogCategory[];
  onClose: () => void;
}

function CategoryForm({ scope, category, others, onClose }: CategoryFormProps) {
  const mayArchive = useCan('products.archive');
  const form = useForm({
    start: { name: category?.name ?? '' },
    check({ name }) {
      if (!name.trim()) return { name: 'Please enter a category name.' };
      return others.some((other) => isCategoryNamed(name, other.name.trim()))
        ? { name: 'There is a category of this name.' }
        : {};
    },
    save: ({ name }) =>
      category
        ? categoryService.update(scope, category.id, { name })
        : categoryService.create({ ...scope, name }),
    failedTitle: 'The category was not saved',
    onSaved: onClose,
  });

  return (
    <FormDialog
      form={form}
      title={category ? 'Edit category' : 'Add category'}
      saveLabel="Save category"
      onClose={onClose}
      alwaysFloating
    >
      <TextField label="Category" autoFocus autoCapitalize="words" required {...form.text('name')} />
      {category && mayArchive ? (
        <ArchiveButton
          title="Archive category?"
          message={fillText('Products in "{name}" move to General Category.', { name: category.name })}
          failedTitle="The category was not saved"
          disabled={form.isSaving}
          remove={async () => {
            await categoryService.archive(scope, category.id);
            await ensureGeneralCategory(scope);
          }}
          onRemoved={onClose}
        />
      ) : null}
    </FormDialog>
  );
}
