import { useEffect, useEffectEvent, useState } from 'react';
import type { AnsweredPageProps } from './AnsweredPage';
import { answerFrames } from './pageAnswers';

export const showsAnsweredPages: boolean = true;

/** A page that strangers open, in a frame: this device answers it in the cloud's place. */
export function AnsweredPage({ address, title, answers }: AnsweredPageProps) {
  const [isReady, setReady] = useState(false);
  const answer = useEffectEvent(answers);
  useEffect(() => {
    answerFrames((procedure, parameters) => answer(procedure, parameters));
    setReady(true);
    return () => answerFrames(undefined);
  }, []);
  return isReady ? (
    <iframe src={address} title={title} style={{ width: '100%', height: '100%', border: 0 }} />
  ) : null;
}
