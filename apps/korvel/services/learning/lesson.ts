import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { inBoth } from '@/platform/values/inBoth';
import type { GuidedStep, LearnTutorial } from './tutorials';

type Both = readonly [english: string, filipino: string];

interface Lesson extends Pick<LearnTutorial, 'id' | 'steps'> {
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
const tapIt = inBoth('Tap what is lit', 'Pindutin ang nakailaw');

/** Names of samples are read as they are. */
const nameOf = (name: string): string => (/\bSample\b|^Aling /.test(name) ? inBoth(name, name) : name);

/** The hands-on steps of one page. Controls go by the English names that they bear. */
export const stepsOn = (route: string) => ({
  press: (name: string, ...text: Both): GuidedStep => ({
    route,
    target: `button:${name}`,
    name: nameOf(name),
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
    name: nameOf(name),
    text: inBoth(...text),
    todo: typeHere,
  }),
  /** Nothing to press: "Net sales" is a text of the page, "section:Top Selling" or "tab:Sales" a part of it. */
  see: (what: string, ...text: Both): GuidedStep => ({
    route,
    target: /^[a-z]+:/.test(what) ? what : `text:${what}`,
    name: what.replace(/^[a-z]+:/, ''),
    text: inBoth(...text),
    isToRead: true,
  }),
  /** The same for what bears no name. */
  show: (target: string, title: Both, ...text: Both): GuidedStep => ({
    route,
    target,
    name: inBoth(...title),
    text: inBoth(...text),
    isToRead: true,
  }),
  /** The first record of a list. */
  first: (title: Both, ...text: Both): GuidedStep => ({
    route,
    target: 'list:first',
    name: inBoth(...title),
    text: inBoth(...text),
    todo: tapIt,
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
