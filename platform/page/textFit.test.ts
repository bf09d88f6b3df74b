/** @jest-environment jsdom */
import { fitTextToLine } from './textFit.web';

test('a text that gets less room is made smaller once the browser has reported all sizes, and not while it does', () => {
  const frames: FrameRequestCallback[] = [];
  // Frames are collected and run by hand. push answers the new length, which serves as the frame's
  // handle.
  jest.spyOn(window, 'requestAnimationFrame').mockImplementation((callback) => frames.push(callback));
  let report: () => void = () => undefined;
  window.ResizeObserver = class {
    constructor(callback: ResizeObserverCallback) {
      report = () => callback([], this);
    }
    observe() {}
    unobserve() {}
    disconnect() {}
  };
  let room = 150;
  const parent = document.createElement('div');
  const text = parent.appendChild(document.createElement('div'));
  // Text and parent share one width, while the content below stays 140 wide.
  for (const box of [parent, text]) box.getBoundingClientRect = () => ({ width: room }) as DOMRect;
  document.createRange = () =>
    ({ selectNodeContents() {}, getBoundingClientRect: () => ({ width: 140 }) }) as unknown as Range;

  fitTextToLine(text, { fontSize: 20, minimumScale: 0.4 });
  report();
  // 140 fits into 150 and the room is unchanged, so no frame is asked for.
  expect(frames).toHaveLength(0);
  room = 70;
  report();
  expect(text.style.fontSize).toBe('');
  frames[0]?.(0);
  // 70 / 140 × 0.99 × 20 = 9.9, above the smallest size of 0.4 × 20 = 8.
  expect(Number.parseFloat(text.style.fontSize)).toBeCloseTo(9.9);
});
