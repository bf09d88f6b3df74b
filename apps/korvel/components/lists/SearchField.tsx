import Search from 'lucide-react-native/icons/search';
import X from 'lucide-react-native/icons/x';
import { TextField } from '@/ui/forms/TextField';
import { Tappable } from '@/ui/Tappable';
import { colors } from '@/ui/tokens';
import { useTypedText } from './useTypedText';

export interface SearchFieldProps {
  /** What is searched for: "Search products". */
  placeholder: string;
  value: string;
  /** Told at a pause in typing, and at once for Enter, which a scanner sends too. */
  onChange: (text: string) => void;
}

export function SearchField({ placeholder, value, onChange }: SearchFieldProps) {
  const { text, type, tellNow } = useTypedText(value, onChange);
  return (
    <TextField
      aria-label={placeholder}
      placeholder={placeholder}
      value={text}
      onChangeText={type}
      onSubmitEditing={() => tellNow(text)}
      // Somebody who comes back looks for something else.
      selectTextOnFocus
      inputMode="search"
      enterKeyHint="search"
      autoCapitalize="none"
      autoCorrect={false}
      left={<Search size={18} color={colors.textMuted} />}
      right={
        text ? (
          <Tappable aria-label="Clear search" hitSlop={12} onPress={() => tellNow('')}>
            <X size={18} color={colors.textMuted} />
          </Tappable>
        ) : null
      }
    />
  );
}
