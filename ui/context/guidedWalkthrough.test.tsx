import { act, render } from '@testing-library/react-native';
import { View } from 'react-native';
import {
  GuidedWalkthroughContext,
  type GuidedWalkthroughContextValue,
  NoWalkthrough,
  useGuidedTarget,
  useGuidedWalkthrough,
} from './guidedWalkthrough';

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
  const withTarget = (activeTargetId: string | null) => (
    <GuidedWalkthroughContext value={{ ...inert, activeTargetId, updateTargetRect, clearTargetRect }}>
      <Target id="tab:Sales" />
    </GuidedWalkthroughContext>
  );

  const view = render(withTarget('tab:Products'));
  act(() => jest.advanceTimersByTime(500));
  expect(answers).toHaveLength(0);

  view.rerender(withTarget('tab:Sales'));
  answerAll();
  act(() => jest.advanceTimersByTime(180));
  answerAll();
  expect(updateTargetRect).toHaveBeenCalledTimes(3);
  expect(updateTargetRect).toHaveBeenLastCalledWith('tab:Sales', { x: 1, y: 2, width: 100, height: 40 });

  width = 0;
  act(() => jest.advanceTimersByTime(90));
  answerAll();
  width = 100;
  act(() => jest.advanceTimersByTime(90));
  view.rerender(withTarget(null));
  answerAll();
  act(() => jest.advanceTimersByTime(500));
  expect(updateTargetRect).toHaveBeenCalledTimes(3);
  expect(clearTargetRect.mock.calls).toEqual([['tab:Sales']]);
});

test('outside the provider the hooks say what is missing', () => {
  jest.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(() => render(<Target id="x" />)).toThrow(
    'useGuidedWalkthrough must be used inside GuidedWalkthroughProvider',
  );
});
