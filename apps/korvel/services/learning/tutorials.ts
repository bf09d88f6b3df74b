import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { Edition } from '@/apps/korvel/services/editions/edition';

/** One control of a real page: it alone is lit, and using it is the way on. Or what there is to read. */
export interface GuidedStep {
  /** The page that the control stands on. */
  route: string;
  /** The id that the control registers with `useGuidedTarget`, or that `useLookedFor` finds. */
  target: string;
  /** The control's name, as people read it there. */
  name: string;
  /** One sentence: what it is for. */
  text: string;
  /** "Tap {name}" unless said otherwise. */
  todo?: string;
  /** There is nothing to use: the card has a button of its own for whoever has read it. */
  isToRead?: true;
}

/** What a trade, or whoever has a right, does otherwise than others has steps of its own. */
export type GuidedSteps =
  | readonly GuidedStep[]
  | ((edition: Edition, may: (right: PermissionKey) => boolean) => readonly GuidedStep[]);

/** Texts are made with `inBoth(english, filipino)`. */
export interface LearnTutorial {
  /** "<area>-<topic>" */
  id: string;
  title: string;
  duration: string;
  /** Ids of roles; "all" means everybody. */
  roles: readonly string[];
  /** It is done on the real pages, in the practice shop. */
  steps: GuidedSteps;
}

export const stepsIn = (
  { steps }: LearnTutorial,
  edition: Edition,
  may: (right: PermissionKey) => boolean = () => true,
): readonly GuidedStep[] => (typeof steps === 'function' ? steps(edition, may) : steps);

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
