import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { inBoth } from '@/platform/values/inBoth';
import type { GuidedStep, LearnSlide, LearnTutorial } from './tutorials';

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

const typeHere = inBoth('Type it here', 'I-type dito');

/** The hands-on steps of one page. Controls go by the English names that they bear. */
export const stepsOn = (route: string) => ({
  press: (name: string, ...text: Both): GuidedStep => ({
    route,
    target: `button:${name}`,
    name: name.replace(/ ?\(?\{\w+\}\)?/, ''),
    text: inBoth(...text),
  }),
  tab: (name: string, ...text: Both): GuidedStep => ({
    route,
    target: `tab:${name}`,
    name,
    text: inBoth(...text),
  }),
  type: (name: string, ...text: Both): GuidedStep => ({
    route,
    target: `field:${name}`,
    name,
    text: inBoth(...text),
    todo: typeHere,
  }),
  /** Anything else that registers itself. */
  use: (target: string, name: string, text: Both, todo?: Both): GuidedStep => ({
    route,
    target,
    name,
    text: inBoth(...text),
    todo: todo && inBoth(...todo),
  }),
});
