import type { Edition } from '@/apps/korvel/services/editions/edition';
import type { FoundTutorial } from './findTutorials';
import { type LearnModule, stepsIn } from './tutorials';

const holds = (text: string, words: readonly string[]) =>
  words.every((word) => text.toLowerCase().includes(word));

function lessonOn(
  topic: string,
  edition: Edition,
  lessons: readonly FoundTutorial[],
): FoundTutorial | undefined {
  const words = topic.toLowerCase().split(/\W+/);
  const named = (wanted: readonly string[]) =>
    lessons.find(({ module }) => holds(module.label, wanted)) ??
    lessons.find(({ tutorial }) => holds(tutorial.title, wanted));
  const told = lessons.find(({ tutorial }) =>
    holds(
      stepsIn(tutorial, edition)
        .map(({ name, text }) => `${name} ${text}`)
        .join(' '),
      words,
    ),
  );
  const found = named(words) ?? told;
  if (found || words.length !== 2) return found;
  // "Advance orders" are orders, "hardware POS" is the POS.
  const kind = words.at(-1) ?? '';
  return named([kind.length > 3 ? kind.replace(/s$/, '') : kind]);
}

/** Answers for each topic that a trade lives by, in their order, the lesson that is most about it. */
export function lessonsOn(edition: Edition, modules: readonly LearnModule[]): FoundTutorial[] {
  const lessons = modules.flatMap((module) => module.tutorials.map((tutorial) => ({ module, tutorial })));
  return [...new Set(edition.learningFocus.flatMap((topic) => lessonOn(topic, edition, lessons) ?? []))];
}
