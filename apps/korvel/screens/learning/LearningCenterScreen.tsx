import { router } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GuidedWalkthroughHubPanel } from '@/apps/korvel/components/learning/GuidedWalkthroughHubPanel';
import { LearnHub } from '@/apps/korvel/components/learning/LearnHub';
import { OnboardingChecklistPanel } from '@/apps/korvel/components/learning/OnboardingChecklistPanel';
import { CLOSED_LESSON, useOpenLessons } from '@/apps/korvel/components/learning/useOpenLessons';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { CustomerCareHub } from '@/apps/korvel/components/support/CustomerCareHub';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { type LearnModule, type LearnTutorial, stepsIn } from '@/apps/korvel/services/learning/tutorials';
import { getVerticalLearnModules } from '@/apps/korvel/services/learning/verticalCatalogue';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { cardSurface } from '@/ui/cardSurface';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { radii, spacing } from '@/ui/tokens';

const TABS = [
  { key: 'home', label: 'Start Here' },
  { key: 'checklist', label: 'Setup Checklist' },
  { key: 'browse', label: 'Help Topics' },
  { key: 'walkthrough', label: 'Support' },
];

export interface LearningCenterScreenProps {
  initialModuleId?: string;
  initialTutorialId?: string;
  /** Somebody follows a message of the support team. */
  opensSupport?: boolean;
}

/** The place where people learn the app, and ask for help. */
export function LearningCenterScreen(props: LearningCenterScreenProps) {
  const { initialModuleId, initialTutorialId, opensSupport = false } = props;
  const { vertical } = useBusinessWorkspace();
  const { ready, startTask } = useGuidedWalkthrough();
  const [tab, setTab] = useState(opensSupport ? 'walkthrough' : initialModuleId ? 'browse' : 'home');
  const isOpen = useOpenLessons();
  const begin = (tutorial: LearnTutorial, module: LearnModule) => {
    if (!isOpen(tutorial)) {
      void notify(CLOSED_LESSON, 'This lesson works on pages that the owner has not opened to you.');
      return;
    }
    startTask(tutorial, stepsIn(tutorial, vertical)[0]?.route ?? module.route, module.label);
  };
  const begunId = useRef<string>(undefined);
  const beginNamed = useEffectEvent(() => {
    // Once: on the way into the practice shop and back out of it, this page may still lie below, and is drawn anew.
    if (begunId.current === initialTutorialId) return;
    begunId.current = initialTutorialId;
    router.setParams({ tutorial: undefined });
    for (const module of getVerticalLearnModules(vertical.id)) {
      const tutorial = module.tutorials.find(({ id }) => id === initialTutorialId);
      if (tutorial) return begin(tutorial, module);
    }
  });
  useEffect(() => {
    if (ready && initialTutorialId) beginNamed();
  }, [ready, initialTutorialId]);

  return (
    <KorvelShell
      title="Support Hub"
      subtitle={fillText('Contact support or learn the workflows for {name}', { name: vertical.name })}
      fillHeight
      showHeader
    >
      <NotebookTabs items={TABS} active={tab} onChange={setTab} connectToNext={false} />
      <View style={styles.body}>
        {tab === 'home' ? <GuidedWalkthroughHubPanel /> : null}
        {tab === 'checklist' ? <OnboardingChecklistPanel /> : null}
        {tab === 'browse' ? <LearnHub initialModuleId={initialModuleId} onOpen={begin} /> : null}
        {tab === 'walkthrough' ? (
          <View style={styles.support}>
            <View style={styles.chat}>
              <CustomerCareHub />
            </View>
          </View>
        ) : null}
      </View>
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1, minHeight: 0 },
  support: { flex: 1, minHeight: 0, paddingHorizontal: spacing.md },
  chat: {
    flex: 1,
    minHeight: 0,
    width: '100%',
    maxWidth: 720,
    alignSelf: 'center',
    marginVertical: spacing.md,
    overflow: 'hidden',
    borderRadius: radii.xl,
    ...cardSurface,
  },
});
