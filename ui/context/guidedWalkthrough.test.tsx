/*
 * Checks how controls register with a walkthrough and report their position, using real hooks
 * under hand-made context values. Each of the first two tests renders a probe to capture the
 * do-nothing context value, then spreads it and overrides just the fields it needs.
 */
import { act, render } from '@testing-library/react-native';
import { View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { guidedTargets } from './guidedTargets';
import {
  GuidedWalkthroughContext,
  type GuidedWalkthroughContextValue,
  LookedForContext,
  NoWalkthrough,
  useGuidedTarget,
  useGuidedWalkthrough,
} from './guidedWalkthrough';

/**
 * Filled when Inert renders inside NoWalkthrough, so that render has to come before any spread of
 * it.
 */
let inert: GuidedWalkthroughContextValue;

function Inert() {
  inert = useGuidedWalkthrough();
  return null;
}

function Target({ id }: { id: string }) {
  const { ref, onLayout } = useGuidedTarget(id);
  return <View ref={ref} onLayout={onLayout} />;
}

afterEach(() => jest.useRealTimers());

test('a control is measured while it is the target, and only then', () => {
  jest.useFakeTimers();
  // Measurements wait here until the test answers them, so an answer can arrive after the
  // highlight has ended. The width is read when answering, not when asked.
  const answers: Array<() => void> = [];
  let width = 100;
  jest
    .spyOn(View.prototype, 'measureInWindow')
    .mockImplementation((tell) => answers.push(() => tell(1, 2, width, 40)));
  const answerAll = () =>
    act(() => {
      for (const answer of answers.splice(0)) answer();
    });
  const updateTargetRect = jest.fn();
  const clearTargetRect = jest.fn();
  render(
    <NoWalkthrough>
      <Inert />
    </NoWalkthrough>,
  );
  // `active` stays false: measuring depends on the target id alone, and nothing enters the shared
  // registry.
  const withTarget = (activeTargetId: string | null) => (
    <GuidedWalkthroughContext value={{ ...inert, activeTargetId, updateTargetRect, clearTargetRect }}>
      <Target id="tab:Sales" />
    </GuidedWalkthroughContext>
  );

  const view = render(withTarget('tab:Products'));
  act(() => jest.advanceTimersByTime(500));
  expect(answers).toHaveLength(0);

  view.rerender(withTarget('tab:Sales'));
  // One measurement at once when the highlight starts, then two more from 180 ms at one per 90 ms:
  // three reports.
  answerAll();
  act(() => jest.advanceTimersByTime(180));
  answerAll();
  expect(updateTargetRect).toHaveBeenCalledTimes(3);
  expect(updateTargetRect).toHaveBeenLastCalledWith('tab:Sales', { x: 1, y: 2, width: 100, height: 40 });

  // A view without width has no usable place, so this answer is not reported.
  width = 0;
  act(() => jest.advanceTimersByTime(90));
  answerAll();
  width = 100;
  // Asked while highlighted but answered after the highlight ended: the run number has moved on,
  // so the answer is dropped.
  act(() => jest.advanceTimersByTime(90));
  view.rerender(withTarget(null));
  answerAll();
  act(() => jest.advanceTimersByTime(500));
  expect(updateTargetRect).toHaveBeenCalledTimes(3);
  expect(clearTargetRect.mock.calls).toEqual([['tab:Sales']]);
});

test('a lesson finds controls and texts by what is read on them, and no control that cannot be used', () => {
  const { text, pin, off } = { text: 'text:Net sales', pin: 'button:Pin', off: 'button:Save' };
  const charge = 'button:Charge {amount}';
  render(
    <NoWalkthrough>
      <Inert />
    </NoWalkthrough>,
  );
  // Registering needs `active`; the set alone would only match names.
  render(
    <GuidedWalkthroughContext value={{ ...inert, active: true }}>
      <LookedForContext value={new Set([text, pin, off, charge])}>
        <AppText>Net sales</AppText>
        <AppText>Gross sales</AppText>
        <Tappable aria-label="Pin" />
        <KitButton label={fillText('Charge {amount}', { amount: '₱25.00' })} onPress={jest.fn()} />
        <KitButton disabled label="Save" onPress={jest.fn()} />
      </LookedForContext>
    </GuidedWalkthroughContext>,
  );
  // Sorted, because the order of registration does not matter here. The filled-in amount is
  // matched by its pattern, and the disabled button is left out.
  expect(
    guidedTargets
      .now()
      .targets.map(({ id }) => id)
      .sort(),
  ).toEqual([charge, pin, text]);
});

test('outside the provider the hooks say what is missing', () => {
  // React logs errors thrown while rendering; this keeps the expected one out of the output.
  jest.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(() => render(<Target id="x" />)).toThrow(
    'useGuidedWalkthrough must be used inside GuidedWalkthroughProvider',
  );
});
