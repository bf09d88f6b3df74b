import type { Edition } from '@/apps/korvel/services/editions/edition';
import { type LearnModule, type LearnTutorial, stepsIn } from './tutorials';

export interface FoundTutorial {
  module: LearnModule;
  tutorial: LearnTutorial;
}

/** Finds tutorials that hold what somebody typed: in the language that they read, or in English. */
export function findTutorials(
  modules: readonly LearnModule[],
  edition: Edition,
  typed: string,
  say: (text: string) => string,
): FoundTutorial[] {
  const query = typed.trim().toLowerCase();
  const holds = (texts: readonly string[]) =>
    [texts, texts.map(say)].some((spoken) => spoken.join(' ').toLowerCase().includes(query));
  return modules.flatMap((module) =>
    module.tutorials
      .filter(
        (tutorial) =>
          holds([tutorial.title]) ||
          holds([module.label]) ||
          holds(stepsIn(tutorial, edition).flatMap(({ name, text }) => [name, text])),
      )
      .map((tutorial) => ({ module, tutorial })),
  );
}
