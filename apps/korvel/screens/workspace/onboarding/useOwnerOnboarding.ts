import { useRouter } from 'expo-router';
import { use, useEffect, useState } from 'react';
import { Platform } from 'react-native';
import { useFields } from '@/apps/korvel/components/forms/useFields';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { dismissToRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BusinessVerticalId, FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/types';
import { newHome } from '@/apps/korvel/services/dashboard/homeFigures';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import {
  type DetectedBusinessLocation,
  detectBusinessLocation,
} from '@/apps/korvel/services/employees/businessLocation';
import { signUpOwnerWithGoogle } from '@/apps/korvel/services/session/setup/googleOwnerSignup';
import {
  type BusinessDetails,
  type OwnerAccess,
  usualPaymentFlow,
  validateBusinessDetails,
  validateOwnerAccess,
} from '@/apps/korvel/services/session/setup/onboardingRules';
import { type OwnerEntry, openNewBusiness } from '@/apps/korvel/services/session/setup/ownerOnboarding';
import type { OwnerWorkspaceInput } from '@/apps/korvel/services/session/setup/ownerWorkspaceRecords';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { useBackStep } from '@/platform/page/backSteps';
import { warnBeforePageExit } from '@/platform/page/pageExit';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { useAction } from '@/ui/useAction';

export interface OnboardingStart {
  /** Absent where nothing says it: the owner chooses first, since a branch keeps its trade. */
  vertical?: BusinessVerticalId;
  entry: OwnerEntry['kind'];
  email: string;
  ownerName: string;
  isAddingBusiness: boolean;
}

const notChosen: UserFacingError = {
  kind: 'USER_ACTION_NEEDED',
  title: 'What do you run?',
  message: 'Tap your kind of business first.',
};

/** While the owner types two names, the device makes room for the records: the till then opens at once. */
function prepareDevice() {
  import('@/apps/korvel/offline/prepareRecords')
    .then(({ prepareRecords }) => prepareRecords())
    // The first screen that needs them tries again, and says what is wrong.
    .catch(() => undefined);
}

/** The details of a new business, from the first tap to its dashboard. */
export function useOwnerOnboarding(start: OnboardingStart) {
  const router = useRouter();
  const access = useKorvelAccess();
  const { refreshWorkspace } = useBusinessWorkspace();
  const { isAddingBusiness } = start;

  const [step, setStep] = useState(1);
  const [vertical, setVertical] = useState(() => getBusinessVertical(start.vertical));
  const [isChosen, setChosen] = useState(start.vertical !== undefined);
  const [entry, setEntry] = useState(start.entry);
  const detailFields = useFields<BusinessDetails>({
    start: {
      fullName: start.ownerName,
      businessName: '',
      defaultBranchName: 'Main Branch',
      country: 'Philippines',
      currency: 'PHP',
      timezone: 'Asia/Manila',
    },
    check: (details) => validateBusinessDetails(details, vertical),
  });
  const ownerFields = useFields<OwnerAccess>({
    start: { email: start.email, password: '', confirmPassword: '' },
    check: (owner) => validateOwnerAccess(owner, isAddingBusiness),
    onSubmit: () => void createBusinessAccount(),
  });
  const [address, setAddress] = useState('');
  const [place, setPlace] = useState<DetectedBusinessLocation | null>(null);
  const [detection, setDetection] = useState<'idle' | 'detecting' | 'done' | 'error'>('idle');
  const [chosenFlow, setChosenFlow] = useState<FoodServicePaymentFlow>();
  const [error, setError] = useState<UserFacingError | null>(null);
  const [goesToGoogle, setGoesToGoogle] = useState(false);
  const { action, act } = useAction<'create'>();
  const isShown = use(ScreenShownContext);
  useBackStep(isShown && step > 1, goBack);

  const { fullName, businessName } = detailFields.values;
  const isTyped = fullName !== start.ownerName || businessName !== '' || address !== '';
  // Whoever pulls a phone's page down reloads it. Google's page asks for nothing that is lost.
  useEffect(() => (isTyped && !goesToGoogle ? warnBeforePageExit() : undefined), [isTyped, goesToGoogle]);

  const usualFlow = usualPaymentFlow(vertical);
  const paymentFlow = usualFlow && (chosenFlow ?? usualFlow);
  const lastStep = entry === 'account' ? 3 : 2;

  function chooseVertical(id: BusinessVerticalId) {
    setVertical(getBusinessVertical(id));
    setChosen(true);
    setError(null);
  }

  async function detectLocation() {
    setDetection('detecting');
    try {
      const found = await detectBusinessLocation();
      // Bare coordinates say less than what the owner has typed.
      setAddress((typed) => (found.source === 'coordinates' && typed.trim() ? typed : found.address));
      setPlace(found);
      setDetection('done');
    } catch (failure) {
      setDetection('error');
      setError(classifyUserFacingError(failure, "Couldn't detect your location."));
    }
  }

  function continueToNextStep() {
    setError(isChosen ? null : notChosen);
    if (!isChosen) return;
    if (step === 1) prepareDevice();
    if (step === 1 || detailFields.areRight()) setStep(Math.min(step + 1, lastStep));
  }

  function goBack() {
    setError(null);
    if (step > 1) setStep(step - 1);
    else if (router.canGoBack()) router.back();
    else replaceRoute('/korvel');
  }

  const details = detailFields.values;
  const typedInput = (): OwnerWorkspaceInput => ({
    ownerName: details.fullName.trim(),
    businessName: details.businessName.trim(),
    businessType: vertical.id,
    verticalSettings: paymentFlow && { foodServicePaymentFlow: paymentFlow },
    branchName: details.defaultBranchName.trim(),
    location: address.trim(),
    latitude: place?.latitude,
    longitude: place?.longitude,
    country: details.country.trim(),
    currency: details.currency.trim(),
    timezone: details.timezone.trim(),
  });

  const attempt = (create: () => Promise<void>) =>
    act('create', async () => {
      setError(null);
      await create().catch((failure: unknown) =>
        setError(classifyUserFacingError(failure, 'Business account could not be created.')),
      );
    });

  function createBusinessAccount() {
    const { email: typedEmail, password } = ownerFields.values;
    // The step before has let only right details pass.
    if (!(entry === 'account' ? ownerFields : detailFields).areRight()) return;
    return attempt(async () => {
      const email = typedEmail.trim().toLowerCase();
      const way: OwnerEntry =
        entry === 'account' ? { kind: 'account', email, password, isAddingBusiness } : { kind: 'device' };
      const reason = await openNewBusiness(typedInput(), way);
      if (reason) {
        setError({
          kind: 'USER_ACTION_NEEDED',
          title: 'Finish the pending business first.',
          message: reason,
        });
        return;
      }
      newHome.figures = {
        day: philippineBusinessDate(),
        hasSold: false,
        unread: 0,
        cash: { total: 0, count: 0 },
      };
      refreshWorkspace();
      access?.refreshAccess();
      await dismissToRoute('/korvel/dashboard');
    });
  }

  const continueWithGoogle = () =>
    attempt(async () => {
      setGoesToGoogle(true);
      await signUpOwnerWithGoogle(typedInput(), start.email).catch((failure: unknown) => {
        setGoesToGoogle(false);
        throw failure;
      });
      // A browser is on its way to Google's page by now.
      if (Platform.OS !== 'web') await replaceRoute('/korvel/provisioning');
    });

  return {
    step,
    lastStep,
    vertical,
    isChosen,
    chooseVertical,
    entry,
    setEntry,
    details: detailFields,
    owner: ownerFields,
    address,
    setAddress,
    detection,
    detectLocation,
    paymentFlow,
    setPaymentFlow: setChosenFlow,
    isAddingBusiness,
    error,
    clearError: () => setError(null),
    busy: action !== null,
    continueToNextStep,
    goBack,
    createBusinessAccount,
    continueWithGoogle,
  };
}

export type OwnerOnboarding = ReturnType<typeof useOwnerOnboarding>;
