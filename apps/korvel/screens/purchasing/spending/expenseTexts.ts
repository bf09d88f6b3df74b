import Fuel from 'lucide-react-native/icons/fuel';
import Package from 'lucide-react-native/icons/package';
import Receipt from 'lucide-react-native/icons/receipt';
import ShoppingBasket from 'lucide-react-native/icons/shopping-basket';
import Store from 'lucide-react-native/icons/store';
import Users from 'lucide-react-native/icons/users';
import Zap from 'lucide-react-native/icons/zap';
import { EXPENSE_CATEGORIES } from '@/apps/korvel/offline/purchasing/expenseCategories';
import { fillText } from '@/platform/values/filledText';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { moduleColors } from '@/ui/tokens';

const ICONS: Readonly<Record<string, LineIcon>> = {
  fuel: Fuel,
  utilities: Zap,
  supplies: ShoppingBasket,
  rent: Store,
  payroll: Users,
  purchases: Package,
};

export const iconOfCategory = (id: string): LineIcon => ICONS[id] ?? Receipt;

/** Answers the colour of a category. What a hand-over has booked is in none that people choose. */
export const colorOfCategory = (id: string): string =>
  EXPENSE_CATEGORIES.find((category) => category.id === id)?.color ?? moduleColors.expenses.primary;

export const countText = (count: number): string =>
  count === 1 ? '1 expense' : fillText('{count} expenses', { count });
