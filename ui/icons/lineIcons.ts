import type { ComponentType } from 'react';

export type LineIcon = ComponentType<{ color?: string; size?: number; strokeWidth?: number }>;

// Each from its own module: the library's index would bring all of its icons into the bundle.
export { default as BadgeCheck } from 'lucide-react-native/icons/badge-check';
export { default as Banknote } from 'lucide-react-native/icons/banknote';
export { default as Barcode } from 'lucide-react-native/icons/barcode';
export { default as Bell } from 'lucide-react-native/icons/bell';
export { default as Building2 } from 'lucide-react-native/icons/building-2';
export { default as Camera } from 'lucide-react-native/icons/camera';
export { default as ChartNoAxesColumnIncreasing } from 'lucide-react-native/icons/chart-no-axes-column-increasing';
export { default as CirclePlus } from 'lucide-react-native/icons/circle-plus';
export { default as Coffee } from 'lucide-react-native/icons/coffee';
export { default as CreditCard } from 'lucide-react-native/icons/credit-card';
export { default as Crown } from 'lucide-react-native/icons/crown';
export { default as MoreHorizontal } from 'lucide-react-native/icons/ellipsis';
export { default as Gift } from 'lucide-react-native/icons/gift';
export { default as HandCoins } from 'lucide-react-native/icons/hand-coins';
export { default as Home } from 'lucide-react-native/icons/house';
export { default as ImageIcon } from 'lucide-react-native/icons/image';
export { default as Menu } from 'lucide-react-native/icons/menu';
export { default as Mic } from 'lucide-react-native/icons/mic';
export { default as Percent } from 'lucide-react-native/icons/percent';
export { default as PiggyBank } from 'lucide-react-native/icons/piggy-bank';
export { default as Plus } from 'lucide-react-native/icons/plus';
export { default as Printer } from 'lucide-react-native/icons/printer';
export { default as QrCode } from 'lucide-react-native/icons/qr-code';
export { default as Settings } from 'lucide-react-native/icons/settings';
export { default as Smartphone } from 'lucide-react-native/icons/smartphone';
export { default as Sparkles } from 'lucide-react-native/icons/sparkles';
export { default as Star } from 'lucide-react-native/icons/star';
export { default as Ticket } from 'lucide-react-native/icons/ticket';
export { default as Truck } from 'lucide-react-native/icons/truck';
export { default as Utensils } from 'lucide-react-native/icons/utensils';
export { default as Wallet } from 'lucide-react-native/icons/wallet';
export { default as WalletCards } from 'lucide-react-native/icons/wallet-cards';
export { default as Wrench } from 'lucide-react-native/icons/wrench';
export { default as X } from 'lucide-react-native/icons/x';
