import { posLessons } from './lessons/pos';
import type { LearnModule } from './tutorials';

/** Only pages of learning import this: with all its texts it is too much for any other. */
export const learnModules: readonly LearnModule[] = [posLessons];
