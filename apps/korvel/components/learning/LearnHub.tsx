import { useState } from 'react';
import { Image, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { getKorvelMenuIconForRoute } from '@/apps/korvel/components/shell/menu/menuIconForRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { findTutorials } from '@/apps/korvel/services/learning/findTutorials';
import { HELP_TOPIC_GROUPS } from '@/apps/korvel/services/learning/helpTopics';
import { lessonsOn } from '@/apps/korvel/services/learning/lessonsOn';
import { ROLE_RECOMMENDED } from '@/apps/korvel/services/learning/recommended';
import type { HelpTopicGroup, LearnModule, LearnTutorial } from '@/apps/korvel/services/learning/tutorials';
import { getVerticalLearnModules } from '@/apps/korvel/services/learning/verticalCatalogue';
import { pagePicture } from '@/apps/korvel/services/navigation/routeVisuals';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { SidewaysScroller } from '@/ui/SidewaysScroller';
import { markChosen, Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { TutorialRow } from './TutorialRow';
import { useLearnProgress } from './useLearnProgress';
import { useOpenLessons } from './useOpenLessons';

const MOST_NEXT = 3;

export interface LearnHubProps {
  /** The module of the page that somebody comes from. */
  initialModuleId?: string;
  onOpen: (tutorial: LearnTutorial, module: LearnModule) => void;
}

/** Pages name the lessons that they want; a trade's own stand in no group. */
function groupsOf(modules: readonly LearnModule[]): HelpTopicGroup[] {
  const listed = new Set(HELP_TOPIC_GROUPS.flatMap(({ moduleIds }) => moduleIds));
  const own = modules.filter(({ id }) => !listed.has(id)).map(({ id }) => id);
  const groups = HELP_TOPIC_GROUPS.filter(({ moduleIds }) =>
    modules.some(({ id }) => moduleIds.includes(id)),
  );
  if (own.length === 0) return groups;
  const trade = {
    id: 'trade',
    label: 'Your kind of shop',
    helper: 'What only shops like yours have.',
    moduleIds: own,
  };
  return [...groups.slice(0, 1), trade, ...groups.slice(1)];
}

/** All lessons: by what somebody looks for, or by topic. */
export function LearnHub({ initialModuleId, onOpen }: LearnHubProps) {
  const role = useKorvelRole();
  const { vertical } = useBusinessWorkspace();
  const say = useVisibleText();
  const isPhone = useWindowDimensions().width < breakpoints.mobile;
  const completed = useLearnProgress();
  const isOpen = useOpenLessons();
  const modules = getVerticalLearnModules(vertical.id);
  const groups = groupsOf(modules);
  const [query, setQuery] = useState('');
  const [groupId, setGroupId] = useState(
    () => groups.find(({ moduleIds }) => moduleIds.includes(initialModuleId ?? ''))?.id,
  );
  const [moduleId, setModuleId] = useState(initialModuleId);

  const group = groups.find(({ id }) => id === groupId) ?? groups[0];
  const ofGroup = (group?.moduleIds ?? []).flatMap((id) => modules.find((module) => module.id === id) ?? []);
  const module = ofGroup.find(({ id }) => id === moduleId) ?? ofGroup[0] ?? modules[0];
  // Somebody who comes from a page wants to know about that one.
  const isOfPage = module !== undefined && module.id === initialModuleId;
  const all = modules.flatMap((each) => each.tutorials.map((tutorial) => ({ module: each, tutorial })));
  const ofTrade = lessonsOn(vertical, modules)
    .map(({ tutorial }) => tutorial)
    .filter(({ roles }) => roles.includes(role) || roles.includes('all'));
  const recommended = [
    ...ofTrade.map(({ id }) => id),
    ...(ROLE_RECOMMENDED[role] ?? ROLE_RECOMMENDED.all ?? []),
  ];
  const next = [...new Set(recommended)]
    .filter((id) => !completed.has(id))
    .flatMap((id) => all.find(({ tutorial }) => tutorial.id === id) ?? [])
    .filter(({ tutorial }) => isOpen(tutorial))
    .slice(0, MOST_NEXT);
  const found = query.trim() ? findTutorials(modules, vertical, query, say) : undefined;
  const countOf = ({ moduleIds }: HelpTopicGroup) =>
    modules.reduce((sum, { id, tutorials }) => (moduleIds.includes(id) ? sum + tutorials.length : sum), 0);

  const rows = (lessons: typeof all, withModule = true) => (
    <View style={styles.card}>
      {lessons.map(({ tutorial, module: of }) => (
        <TutorialRow
          key={tutorial.id}
          tutorial={tutorial}
          completed={completed.has(tutorial.id)}
          isClosed={!isOpen(tutorial)}
          moduleLabel={withModule ? of.label : undefined}
          onPress={() => onOpen(tutorial, of)}
        />
      ))}
    </View>
  );

  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.page}
    >
      <SearchField placeholder="Search a question or topic..." value={query} onChange={setQuery} />
      {found ? (
        <>
          <AppText role="heading" aria-live="polite" style={styles.heading}>
            {found.length === 0
              ? 'No tutorials found'
              : fillText(found.length === 1 ? '{count} result' : '{count} results', { count: found.length })}
          </AppText>
          {found.length > 0 ? rows(found) : null}
        </>
      ) : (
        <>
          {isOfPage && module ? (
            <ModuleLessons module={module} completed={completed} isOpen={isOpen} onOpen={onOpen} />
          ) : null}
          <View style={styles.notice}>
            <AppText style={styles.noticeTitle}>Hands-on guides, not slides</AppText>
            <AppText>
              Choose any topic to open its real screen. Korvel highlights the controls and stays with you
              until the task is finished.
            </AppText>
          </View>
          {next.length > 0 && !isOfPage ? (
            <>
              <AppText role="heading" style={styles.heading}>
                Next for you
              </AppText>
              {rows(next)}
            </>
          ) : null}
          <AppText role="heading" style={styles.heading}>
            CHOOSE A HELP TOPIC
          </AppText>
          <View style={styles.topics}>
            {groups.map((each) => {
              const isChosen = each.id === group?.id;
              const first = modules.find(({ id }) => each.moduleIds.includes(id));
              const picture = first && pagePicture(first.route, vertical);
              return (
                <View key={each.id} style={[styles.place, { width: isPhone ? '50%' : '33.33%' }]}>
                  <Tappable
                    {...markChosen(isChosen)}
                    onPress={() => {
                      setGroupId(each.id);
                      setModuleId(first?.id);
                    }}
                    style={[styles.topic, isChosen && atoms.chosen]}
                  >
                    {picture ? (
                      <Image
                        source={menuPictures[picture]}
                        resizeMode="contain"
                        aria-hidden
                        style={styles.picture}
                      />
                    ) : null}
                    <AppText style={styles.topicName}>{each.label}</AppText>
                    <AppText muted numberOfLines={2} style={styles.helper}>
                      {each.helper}
                    </AppText>
                    <AppText muted variant="caption">
                      {fillText('{count} lessons', { count: countOf(each) })}
                    </AppText>
                  </Tappable>
                </View>
              );
            })}
          </View>
          {group && ofGroup.length > 1 ? (
            <>
              <AppText role="heading" translate={false} style={styles.heading}>
                {say(group.label).toUpperCase()}
              </AppText>
              <SidewaysScroller contentContainerStyle={atoms.row}>
                {ofGroup.map((each) => {
                  const isChosen = each.id === module?.id;
                  const done = each.tutorials.filter(({ id }) => completed.has(id)).length;
                  const Icon = getKorvelMenuIconForRoute(each.route);
                  return (
                    <Tappable
                      key={each.id}
                      {...markChosen(isChosen)}
                      onPress={() => setModuleId(each.id)}
                      style={[styles.tab, isChosen && atoms.chosen]}
                    >
                      {Icon ? <Icon size={16} color={isChosen ? colors.brand : colors.textMuted} /> : null}
                      <AppText style={atoms.semibold}>{each.label}</AppText>
                      {done > 0 ? (
                        <AppText translate={false} style={styles.badge}>
                          {done}
                        </AppText>
                      ) : null}
                    </Tappable>
                  );
                })}
              </SidewaysScroller>
            </>
          ) : null}
          {module && !isOfPage ? (
            <ModuleLessons module={module} completed={completed} isOpen={isOpen} onOpen={onOpen} />
          ) : null}
        </>
      )}
    </ScrollView>
  );
}

interface ModuleLessonsProps extends Pick<LearnHubProps, 'onOpen'> {
  module: LearnModule;
  completed: ReadonlySet<string>;
  isOpen: (tutorial: LearnTutorial) => boolean;
}

function ModuleLessons({ module, completed, isOpen, onOpen }: ModuleLessonsProps) {
  const { label, color, route, tutorials } = module;
  const Icon = getKorvelMenuIconForRoute(route);
  const done = tutorials.filter(({ id }) => completed.has(id)).length;
  return (
    <View style={styles.card}>
      <View style={styles.moduleHead}>
        {Icon ? <Icon size={20} color={color} /> : null}
        <AppText role="heading" style={[styles.moduleName, { color }]}>
          {label}
        </AppText>
        <AppText muted>{fillText('{done}/{total} done', { done, total: tutorials.length })}</AppText>
      </View>
      {tutorials.map((tutorial) => (
        <TutorialRow
          key={tutorial.id}
          tutorial={tutorial}
          completed={completed.has(tutorial.id)}
          isClosed={!isOpen(tutorial)}
          onPress={() => onOpen(tutorial, module)}
        />
      ))}
    </View>
  );
}

const gap = 10;

const styles = StyleSheet.create({
  page: { gap: spacing.md, padding: spacing.md, width: '100%', maxWidth: 760, alignSelf: 'center' },
  notice: { gap: 2, padding: spacing.md, borderRadius: radii.lg, backgroundColor: colors.accentSoft },
  noticeTitle: { color: colors.brandDark, fontWeight: fontWeight.bold },
  heading: { marginTop: spacing.xs, fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
  card: { overflow: 'hidden', borderRadius: radii.lg, ...cardSurface },
  topics: { flexDirection: 'row', flexWrap: 'wrap', margin: -gap / 2 },
  place: { padding: gap / 2 },
  topic: { flex: 1, gap: 4, padding: spacing.md, borderRadius: radii.lg, ...cardSurface },
  picture: { width: 48, height: 48 },
  topicName: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
  helper: { fontSize: 13, lineHeight: 17 },
  tab: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  badge: {
    minWidth: 20,
    paddingHorizontal: 5,
    borderRadius: radii.pill,
    overflow: 'hidden',
    textAlign: 'center',
    color: colors.textOnBrand,
    backgroundColor: colors.brand,
    fontSize: 12,
    lineHeight: 20,
  },
  moduleHead: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
  },
  moduleName: { flex: 1, fontSize: 16, lineHeight: 22, fontWeight: fontWeight.bold },
});
