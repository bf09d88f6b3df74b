import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';

export interface GoogleAnswer {
  code?: string;
  error?: string;
  state?: string;
}

type Finish<Outcome> = (answer: GoogleAnswer) => Promise<Outcome>;

/** A code counts once, and React may run an effect twice. */
export function oncePerCode<Outcome>(finish: Finish<Outcome>): Finish<Outcome> {
  const finished = new Map<string, Promise<Outcome>>();
  return (answer) => {
    const finishing = finished.get(answer.code ?? '') ?? finish(answer);
    if (answer.code) finished.set(answer.code, finishing);
    return finishing;
  };
}

/** Answers what became of Google's answer, once that is known. */
export function useOutcome<Outcome>(finish: Finish<Outcome>, answer: GoogleAnswer): Outcome | undefined {
  const { code, error, state } = answer;
  const [outcome, setOutcome] = useState<Outcome>();
  useEffect(() => {
    let isLeft = false;
    finish({ code, error, state }).then((next) => {
      if (!isLeft) setOutcome(next);
    });
    return () => {
      isLeft = true;
    };
  }, [finish, code, error, state]);
  return outcome;
}

/** The frame of a page that Google sends the browser back to. It opens without a session. */
export function GoogleAnswerPage({ children }: { children: ReactNode }) {
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        <View style={styles.card}>
          <KitSectionCard>{children}</KitSectionCard>
        </View>
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.xl,
    backgroundColor: businessBackground,
  },
  card: { width: '100%', maxWidth: 400 },
});
