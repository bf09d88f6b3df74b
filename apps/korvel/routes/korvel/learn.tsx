import { Redirect, useLocalSearchParams } from 'expo-router';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelLearnRedirect() {
  const module = firstValue(useLocalSearchParams().module);
  const query = module ? `?module=${encodeURIComponent(module)}` : '';
  return <Redirect href={`/korvel/learning-center${query}`} />;
}
