import { StyleSheet, View } from 'react-native';
import { insertValues } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';

export interface SentenceField {
  /** The field's name for whoever hears the form. */
  label: string;
  value: string;
  onChange: (value: string) => void;
  isText?: boolean;
  placeholder?: string;
}

export interface SentenceFieldsProps {
  /** The sentence, with a place for each field and word: "A {pack} of {count} {unit} for ₱{price}". */
  sentence: string;
  fields: Readonly<Record<string, SentenceField>>;
  words: Readonly<Record<string, string>>;
  disabled?: boolean;
}

/** A sentence with blanks to fill in, in the order that the reader's language has. */
export function SentenceFields({ sentence, fields, words, disabled }: SentenceFieldsProps) {
  const say = useVisibleText();
  return (
    <View style={styles.sentence}>
      {insertValues(say(sentence), words)
        .split(/(\{\w+\})/)
        .map((part) => part.trim())
        .filter(Boolean)
        .map((part) => {
          const field = fields[part.slice(1, -1)];
          if (!field) {
            return (
              <AppText key={part} translate={false}>
                {part}
              </AppText>
            );
          }
          return (
            <View key={part} style={field.isText ? styles.word : styles.number}>
              <TextField
                aria-label={field.label}
                value={field.value}
                placeholder={field.placeholder}
                onChangeText={field.onChange}
                inputMode={field.isText ? 'text' : 'decimal'}
                disabled={disabled}
              />
            </View>
          );
        })}
    </View>
  );
}

const styles = StyleSheet.create({
  sentence: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  word: { width: 84 },
  number: { width: 72 },
});
