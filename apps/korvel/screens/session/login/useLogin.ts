import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useFields } from '@/apps/korvel/components/forms/useFields';
import { pushRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import {
  getRememberedEmail,
  getRememberMePreference,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { leaveForNewWorkspace } from '@/apps/korvel/services/session/accounts/newWorkspace';
import type { ExpectedWorkspace } from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import { logInWithGoogle } from '@/apps/korvel/services/session/cloudSignIn/googleLogin';
import {
  getBiometricUnlockEnabled,
  isBiometricHardwareAvailable,
} from '@/apps/korvel/services/session/login/biometricUnlock';
import { type LoginResult, logIn } from '@/apps/korvel/services/session/login/logIn';
import { mapLoginError } from '@/apps/korvel/services/session/login/loginErrors';
import { reopenSavedLogin, unlockWithBiometrics } from '@/apps/korvel/services/session/login/savedLogin';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { getActiveOwnerBusiness } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { openCloud } from '@/platform/cloud/openCloud';
import { useAction } from '@/ui/useAction';

export interface LoginPurpose {
  /** Filled in for somebody who has typed it on another page. */
  email?: string;
  /** The vertical of a workspace that is started from here. */
  expectedVertical?: string;
  /** The login has to lead back to this workspace and to no other. */
  expectedWorkspace?: ExpectedWorkspace;
  /** Opened in place of the role's own first screen. */
  returnRoute?: string;
  /** Somebody who is signed in shall log in anew. */
  skipRestore?: boolean;
}

export interface LoginProblem {
  error: UserFacingError;
  mustVerifyEmail?: boolean;
}

interface Choices {
  rememberMe: boolean;
  biometricUnlock: boolean;
}

type Action = 'login' | 'google' | 'unlock' | 'leave';

/** A slow line must not keep anybody from typing. */
const PATIENCE_MS = 2500;

export function useLogin({
  email = '',
  expectedVertical,
  expectedWorkspace,
  returnRoute,
  skipRestore,
}: LoginPurpose) {
  const fields = useFields({
    start: { email, password: '' },
    check: (typed) => ({
      email: tidyEmail(typed.email) ? undefined : 'Enter your email address.',
      password: typed.password ? undefined : 'Enter your password.',
    }),
    onSubmit: () => void submit(),
  });
  const [choices, setChoices] = useState<Choices>({ rememberMe: true, biometricUnlock: false });
  const [problem, setProblem] = useState<LoginProblem | null>(null);
  const [opening, setOpening] = useState<'restoring' | 'open' | 'locked'>('restoring');
  const [canUnlock, setCanUnlock] = useState(false);
  const { action, act } = useAction<Action>();

  const fillInEmail = useEffectEvent((known: string) => {
    if (!fields.values.email) fields.change({ email: known });
  });
  const isActing = useEffectEvent(() => action !== null);
  useEffect(() => {
    let left = false;
    const showForm = () => setOpening((current) => (current === 'restoring' ? 'open' : current));
    const patience = setTimeout(showForm, PATIENCE_MS);

    async function fillIn() {
      const [rememberMe, remembered, ownBusiness, biometricUnlock, hasBiometrics, saved] = await Promise.all([
        getRememberMePreference(),
        getRememberedEmail(),
        getActiveOwnerBusiness(),
        getBiometricUnlockEnabled(),
        isBiometricHardwareAvailable(),
        skipRestore ? loadVerifiedKorvelSession() : null,
      ]);
      if (left) return;
      const known = remembered || (rememberMe && ownBusiness?.ownerEmail) || '';
      setCanUnlock(hasBiometrics);
      fillInEmail(saved?.email || known);
      setChoices({ rememberMe, biometricUnlock });
    }

    async function open() {
      const filling = fillIn().catch(() => undefined);
      const saved = skipRestore ? null : await reopenSavedLogin().catch(() => null);
      await filling;
      if (left || isActing()) return;
      if (saved?.type === 'opened') return replaceRoute(saved.route);
      if (saved?.type === 'locked') setOpening('locked');
      else showForm();
      // While the person types, so that the login does not wait for its code.
      openCloud().catch(() => undefined);
    }

    open();
    return () => {
      left = true;
      clearTimeout(patience);
    };
  }, [skipRestore]);

  const isInFront = useIsFocused();
  const wasCovered = useRef(false);
  const isLocked = opening === 'locked';
  useEffect(() => {
    const comesBack = isInFront && wasCovered.current;
    wasCovered.current = !isInFront;
    if (!comesBack || skipRestore || isLocked) return;
    // Somebody who has set up a business on the page above is no stranger any more.
    loadVerifiedKorvelSession().then(
      (saved) => saved && replaceRoute('/korvel'),
      () => undefined,
    );
  }, [isInFront, skipRestore, isLocked]);

  const attempt = (name: Action, work: () => Promise<LoginResult | undefined>) =>
    act(name, async () => {
      setProblem(null);
      const result = await work().catch(
        (failure: unknown): LoginResult => ({ type: 'refused', error: mapLoginError(failure) }),
      );
      if (result?.type === 'opened') await replaceRoute(result.route);
      if (result?.type === 'refused') setProblem(result);
    });

  function submit() {
    if (!fields.areRight()) return;
    const { email: typed, password } = fields.values;
    return attempt('login', () =>
      logIn({ ...choices, email: tidyEmail(typed), password, expectedWorkspace, returnRoute }),
    );
  }

  /** Leads to a new workspace. Somebody who thinks better of it comes back here. */
  async function startNewWorkspace(): Promise<undefined> {
    const route = await leaveForNewWorkspace(expectedVertical);
    if (route) await pushRoute(route);
  }

  return {
    text: fields.text,
    email: fields.values.email,
    choices,
    choose: (choice: Partial<Choices>) => setChoices((current) => ({ ...current, ...choice })),
    problem,
    isRestoring: opening === 'restoring',
    isLocked,
    canUnlock,
    action,
    submit,
    continueWithGoogle: () => attempt('google', () => logInWithGoogle(choices)),
    unlock: () => attempt('unlock', unlockWithBiometrics),
    startNewWorkspace: () => attempt('leave', startNewWorkspace),
  };
}

export type Login = ReturnType<typeof useLogin>;
