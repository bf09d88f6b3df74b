import type { LearnModule, LearnTutorial } from './tutorials';

export interface FoundTutorial {
  module: LearnModule;
  tutorial: LearnTutorial;
}

/** Finds tutorials that hold what somebody typed: in the language that they read, or in English. */
export function findTutorials(
  modules: readonly LearnModule[],
  typed: string,
  say: (text: string) => string,
): FoundTutorial[] {
  const query = typed.trim().toLowerCase();
  const holds = (texts: readonly string[]) =>
    [texts, texts.map(say)].some((spoken) => spoken.join(' ').toLowerCase().includes(query));
  return modules.flatMap((module) =>
    module.tutorials
      .filter(
        ({ title, slides }) =>
          holds([title]) ||
          holds([module.label]) ||
          holds(slides.flatMap((slide) => [slide.title, slide.body])),
      )
      .map((tutorial) => ({ module, tutorial })),
  );
}
