/** Answers what a page would ask the cloud: a procedure by its name, and what it is given. */
export type PageAnswers = (procedure: string, parameters: object) => Promise<unknown>;

interface Answering {
  korvelAnswers?: PageAnswers;
}

/** For the frames in this window. */
export function answerFrames(answers: PageAnswers | undefined): void {
  (globalThis as Answering).korvelAnswers = answers;
}

/** The app's, where it shows this page in a frame. */
export function answersOfApp(): PageAnswers | undefined {
  try {
    return window.parent === window ? undefined : (window.parent as Answering).korvelAnswers;
  } catch {
    // The frame lies in another site's page, which may not be asked.
    return undefined;
  }
}
