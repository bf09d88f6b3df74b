import ArrowLeftRight from 'lucide-react-native/icons/arrow-left-right';
import Bike from 'lucide-react-native/icons/bike';
import BookOpen from 'lucide-react-native/icons/book-open';
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import ChefHat from 'lucide-react-native/icons/chef-hat';
import ConciergeBell from 'lucide-react-native/icons/concierge-bell';
import CookingPot from 'lucide-react-native/icons/cooking-pot';
import FilePen from 'lucide-react-native/icons/file-pen';
import HeartPulse from 'lucide-react-native/icons/heart-pulse';
import History from 'lucide-react-native/icons/history';
import IdCard from 'lucide-react-native/icons/id-card';
import KeyRound from 'lucide-react-native/icons/key-round';
import LogIn from 'lucide-react-native/icons/log-in';
import MonitorDot from 'lucide-react-native/icons/monitor-dot';
import PackageCheck from 'lucide-react-native/icons/package-check';
import PartyPopper from 'lucide-react-native/icons/party-popper';
import Percent from 'lucide-react-native/icons/percent';
import Printer from 'lucide-react-native/icons/printer';
import Route from 'lucide-react-native/icons/route';
import Scissors from 'lucide-react-native/icons/scissors';
import SearchCheck from 'lucide-react-native/icons/search-check';
import Store from 'lucide-react-native/icons/store';
import Tablet from 'lucide-react-native/icons/tablet';
import Tag from 'lucide-react-native/icons/tag';
import Tv from 'lucide-react-native/icons/tv';
import Utensils from 'lucide-react-native/icons/utensils';
import Warehouse from 'lucide-react-native/icons/warehouse';
import type { ComponentType } from 'react';
import { type OutlineIconProps, outlineIcon, outlineOf } from './outlineIcon';

export type MenuIcon = ComponentType<OutlineIconProps>;

function icon(...paths: string[]) {
  return outlineIcon(1.6, paths);
}

/**
 * The drawings of the side menu, by the names that its tables use. Each stands for one page: where the menu is narrow, it has no
 * words.
 */
export const menuIcons = {
  Home: icon('M3.5 10.8 12 4l8.5 6.8', 'M5.5 9.4V20h13V9.4', 'M9.8 20v-5.6h4.4V20'),
  ShoppingCart: icon('M5.2 8.2h13.6l1 12.3H4.2z', 'M4.8 12h14.4', 'M8.5 8.2V7a3.5 3.5 0 0 1 7 0v1.2'),
  Boxes: icon(
    'M5 3.8h4.4a1.2 1.2 0 0 1 1.2 1.2v4.4a1.2 1.2 0 0 1-1.2 1.2H5a1.2 1.2 0 0 1-1.2-1.2V5A1.2 1.2 0 0 1 5 3.8z',
    'M14.6 3.8H19A1.2 1.2 0 0 1 20.2 5v4.4a1.2 1.2 0 0 1-1.2 1.2h-4.4a1.2 1.2 0 0 1-1.2-1.2V5a1.2 1.2 0 0 1 1.2-1.2z',
    'M5 13.4h4.4a1.2 1.2 0 0 1 1.2 1.2V19a1.2 1.2 0 0 1-1.2 1.2H5A1.2 1.2 0 0 1 3.8 19v-4.4A1.2 1.2 0 0 1 5 13.4z',
    'M14.6 13.4H19a1.2 1.2 0 0 1 1.2 1.2V19a1.2 1.2 0 0 1-1.2 1.2h-4.4a1.2 1.2 0 0 1-1.2-1.2v-4.4a1.2 1.2 0 0 1 1.2-1.2z',
  ),
  ClipboardList: icon(
    'M8.5 4.8H6.2A1.2 1.2 0 0 0 5 6v13.8A1.2 1.2 0 0 0 6.2 21h11.6a1.2 1.2 0 0 0 1.2-1.2V6a1.2 1.2 0 0 0-1.2-1.2h-2.3',
    'M9.5 3h5a1 1 0 0 1 1 1v1.8a1 1 0 0 1-1 1h-5a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1z',
    'M8.8 11.6h6.4',
    'M8.8 15.6h6.4',
  ),
  Truck: icon(
    'M2.8 6h11.4v10.6H9.6',
    'M5 16.6H2.8V6',
    'M14.2 9.6h3.9l3.1 3.6v3.4h-2',
    'M14.8 16.6h-.6',
    'M9.6 17a2.3 2.3 0 1 1-4.6 0 2.3 2.3 0 0 1 4.6 0z',
    'M19.4 17a2.3 2.3 0 1 1-4.6 0 2.3 2.3 0 0 1 4.6 0z',
  ),
  Users: icon(
    'M12.6 8.2a3.4 3.4 0 1 1-6.8 0 3.4 3.4 0 0 1 6.8 0z',
    'M2.8 19.6c.3-3.7 2.8-5.8 6.4-5.8s6.1 2.1 6.4 5.8',
    'M15.4 5.1a3.2 3.2 0 0 1 0 6.1',
    'M17.6 14.4c2.1.8 3.4 2.6 3.6 5.2',
  ),
  CreditCard: icon(
    'M4.4 5.4h15.2A1.6 1.6 0 0 1 21.2 7v10a1.6 1.6 0 0 1-1.6 1.6H4.4A1.6 1.6 0 0 1 2.8 17V7a1.6 1.6 0 0 1 1.6-1.6z',
    'M2.8 10h18.4',
    'M6.4 14.8h3.4',
  ),
  Receipt: icon(
    'M5.4 3.4h13.2v17.2l-2.2-1.6-2.2 1.6-2.2-1.6-2.2 1.6-2.2-1.6-2.2 1.6z',
    'M9 8.4h6',
    'M9 12.4h6',
  ),
  Wallet: outlineIcon(
    1.6,
    [
      'M4.6 7.6h14.2A1.6 1.6 0 0 1 20.4 9.2v9.2a1.6 1.6 0 0 1-1.6 1.6H5.2a1.6 1.6 0 0 1-1.6-1.6V6.6',
      'M17.4 7.6V5.4A1.4 1.4 0 0 0 16 4H5.4a1.8 1.8 0 0 0 0 3.6',
      'M20.4 11.6h-4a2.2 2.2 0 0 0 0 4.4h4',
    ],
    { x: 16.5, y: 13.8, radius: 0.9 },
  ),
  ExpenseLedger: icon(
    'M14.4 20.6H6.2A1.2 1.2 0 0 1 5 19.4V4.6a1.2 1.2 0 0 1 1.2-1.2h9.6A1.2 1.2 0 0 1 17 4.6v6',
    'M8.4 8h5.2',
    'M8.4 12h3.4',
    'M18 13.8v6.8',
    'M15.4 18.2 18 20.8l2.6-2.6',
  ),
  TeamBadge: icon(
    'M5.8 6.2h12.4a1.2 1.2 0 0 1 1.2 1.2v12a1.2 1.2 0 0 1-1.2 1.2H5.8a1.2 1.2 0 0 1-1.2-1.2v-12a1.2 1.2 0 0 1 1.2-1.2z',
    'M10 6.2V4.4A1 1 0 0 1 11 3.4h2a1 1 0 0 1 1 1v1.8',
    'M14.1 11.6a2.1 2.1 0 1 1-4.2 0 2.1 2.1 0 0 1 4.2 0z',
    'M8.4 17.6c.4-1.8 1.7-2.7 3.6-2.7s3.2.9 3.6 2.7',
  ),
  BarChart2: icon('M6 20v-7.4', 'M12 20V4.4', 'M18 20V9.2'),
  Clock: icon('M20.4 12a8.4 8.4 0 1 1-16.8 0 8.4 8.4 0 0 1 16.8 0z', 'M12 7.2V12l3.4 2'),
  ScrollText: icon(
    'M13.6 3.4H6.8a1.2 1.2 0 0 0-1.2 1.2v14.8a1.2 1.2 0 0 0 1.2 1.2h10.4a1.2 1.2 0 0 0 1.2-1.2V8.2z',
    'M13.6 3.4v4.8h4.8',
    'M8.8 12.6h6.4',
    'M8.8 16.2h6.4',
  ),
  Settings: icon(
    'M10.4 3.4h3.2l.5 2.5 1.9.8 2.1-1.4 2.3 2.2-1.4 2.2.8 1.8 2.5.5v3.2l-2.5.5-.8 1.9 1.4 2.1-2.3 2.2-2.1-1.4-1.9.8-.5 2.5h-3.2l-.5-2.5-1.9-.8-2.1 1.4-2.3-2.2 1.4-2.1-.8-1.9-2.5-.5V12l2.5-.5.8-1.8-1.4-2.2 2.3-2.2L8 6.7l1.9-.8z',
    'M15 13.6a3 3 0 1 1-6 0 3 3 0 0 1 6 0z',
  ),
  GraduationCap: icon(
    'M2.4 9.4 12 5l9.6 4.4-9.6 4.4z',
    'M6.4 11.4v4.8c1.6 1.5 3.4 2.2 5.6 2.2s4-.7 5.6-2.2v-4.8',
    'M21.6 9.4v5.8',
  ),
  Star: icon('M12 3.4l2.6 5.5 6 .8-4.4 4.1 1.1 5.9-5.3-2.9-5.3 2.9 1.1-5.9-4.4-4.1 6-.8z'),
  Layers: icon('M12 3.6 21 8.2l-9 4.6-9-4.6z', 'M3.6 12.4 12 16.6l8.4-4.2', 'M3.6 16.4 12 20.6l8.4-4.2'),
  FlaskConical: icon(
    'M9.8 3.4v6.2L4.6 18.8a1.2 1.2 0 0 0 1 1.8h12.8a1.2 1.2 0 0 0 1-1.8L14.2 9.6V3.4',
    'M8.4 3.4h7.2',
    'M7.2 14.8h9.6',
  ),
  ArrowLeftRight: outlineOf(ArrowLeftRight, 1.8),
  Bike: outlineOf(Bike, 1.8),
  BookOpen: outlineOf(BookOpen, 1.8),
  CalendarDays: outlineOf(CalendarDays, 1.8),
  ChefHat: outlineOf(ChefHat, 1.8),
  ConciergeBell: outlineOf(ConciergeBell, 1.8),
  CookingPot: outlineOf(CookingPot, 1.8),
  FilePen: outlineOf(FilePen, 1.8),
  HeartPulse: outlineOf(HeartPulse, 1.8),
  History: outlineOf(History, 1.8),
  IdCard: outlineOf(IdCard, 1.8),
  KeyRound: outlineOf(KeyRound, 1.8),
  LogIn: outlineOf(LogIn, 1.8),
  MonitorDot: outlineOf(MonitorDot, 1.8),
  PackageCheck: outlineOf(PackageCheck, 1.8),
  PartyPopper: outlineOf(PartyPopper, 1.8),
  Percent: outlineOf(Percent, 1.8),
  Printer: outlineOf(Printer, 1.8),
  Route: outlineOf(Route, 1.8),
  Scissors: outlineOf(Scissors, 1.8),
  SearchCheck: outlineOf(SearchCheck, 1.8),
  Store: outlineOf(Store, 1.8),
  Tablet: outlineOf(Tablet, 1.8),
  Tag: outlineOf(Tag, 1.8),
  Tv: outlineOf(Tv, 1.8),
  Utensils: outlineOf(Utensils, 1.8),
  Warehouse: outlineOf(Warehouse, 1.8),
} as const;
