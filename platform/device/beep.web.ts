/*
 * Sounds a short tone through one AudioContext, made on the first call that needs it and shared by
 * everything here. Its state decides both answers: play and isSilenced go by whether it is
 * running, and each change of it is passed on to the listeners.
 */
import type { Beep } from './beep.types';

export type { Beep } from './beep.types';

const SECONDS = 0.45;

let context: AudioContext | undefined;
const listeners = new Set<() => void>();

const tell = () => {
  // A copy is walked, so a listener may leave or join while the others are being told.
  for (const listener of [...listeners]) listener();
};

function opened(): AudioContext | undefined {
  if (context || typeof AudioContext === 'undefined') return context;
  context = new AudioContext();
  context.addEventListener('statechange', tell);
  // Whatever is touched first lets it sound from then on, also after a phone has taken a call.
  const resume = () => {
    if (context?.state !== 'running') void context?.resume().catch(() => undefined);
  };
  for (const touch of ['pointerup', 'touchend', 'keydown']) document.addEventListener(touch, resume, true);
  return context;
}

export const beep: Beep = {
  play() {
    const audio = opened();
    if (audio?.state !== 'running') return false;
    const [tone, volume, now] = [audio.createOscillator(), audio.createGain(), audio.currentTime];
    tone.frequency.value = 880;
    volume.gain.setValueAtTime(0.16, now);
    // An exponential ramp cannot reach zero, so it ends at 0.001, just as the tone stops.
    volume.gain.exponentialRampToValueAtTime(0.001, now + SECONDS);
    tone.connect(volume).connect(audio.destination);
    tone.start(now);
    tone.stop(now + SECONDS);
    return true;
  },
  isSilenced: () => opened()?.state !== 'running',
  subscribe(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
