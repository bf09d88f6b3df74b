/** Texts are made with `inBoth(english, filipino)`. */
export interface LearnSlide {
  title: string;
  /** One or two sentences. */
  body: string;
  /** A key of `SlideVisual`. */
  visual: string;
}

/** One control of a real page: it alone is lit, and using it is the way on. */
export interface GuidedStep {
  /** The page that the control stands on. */
  route: string;
  /** The name that the control registers with `useGuidedTarget`. */
  target: string;
  /** The control's name, as people read it there. */
  name: string;
  /** One sentence: what it is for. */
  text: string;
  /** "Tap {name}" unless said otherwise. */
  todo?: string;
}

export interface LearnTutorial {
  /** "<area>-<topic>" */
  id: string;
  title: string;
  duration: string;
  /** Ids of roles; "all" means everybody. */
  roles: readonly string[];
  slides: readonly LearnSlide[];
  /** The same as a task on the real pages, done in the practice shop. Without steps the task is to find the module's page. */
  steps?: readonly GuidedStep[];
}

export interface LearnModule {
  id: string;
  label: string;
  /** The page that it teaches, with search parameters if need be. */
  route: string;
  /** Six hex digits: alpha is appended to it. */
  color: string;
  tutorials: readonly LearnTutorial[];
}

export interface HelpTopicGroup {
  id: string;
  label: string;
  helper: string;
  /** The modules in the order of their tabs. */
  moduleIds: readonly string[];
}
