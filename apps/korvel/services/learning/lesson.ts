import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { inBoth } from '@/platform/values/inBoth';
import type { LearnSlide, LearnTutorial } from './tutorials';

type Both = readonly [english: string, filipino: string];

export const slide = (visual: string, title: Both, body: Both): LearnSlide => ({
  title: inBoth(...title),
  body: inBoth(...body),
  visual,
});

interface Lesson extends Pick<LearnTutorial, 'id' | 'slides' | 'steps'> {
  title: Both;
  /** Everybody, unless given. */
  roles?: readonly KorvelRole[];
}

export const lesson = ({ title, roles, ...rest }: Lesson): LearnTutorial => ({
  ...rest,
  title: inBoth(...title),
  duration: '~1 min',
  roles: roles ?? ['all'],
});
