import { useEffect, useRef, useState } from 'react';
import { pageSizeOf } from '@/platform/paper/printPage';
import type { HtmlPageProps } from './HtmlPage';

export const showsHtmlPages: boolean = true;

/** The factor from a printer's points to a screen's. */
const PX = 96 / 72;

/** A document in a frame of its own, whose scripts do not run. It is as wide as its paper, on a phone seen from afar. */
export function HtmlPage({ html, title }: HtmlPageProps) {
  const place = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(0);
  useEffect(() => {
    if (!place.current) return;
    const observer = new ResizeObserver(([entry]) => setRoom(entry?.contentRect.width ?? 0));
    observer.observe(place.current);
    return () => observer.disconnect();
  }, []);
  const width = pageSizeOf(html).width * PX;
  const scale = Math.min(1, (room || width) / width);
  return (
    <div ref={place} style={{ width: '100%', height: '100%', overflow: 'hidden' }}>
      <iframe
        // A browser that is still opening one document in a frame loses the next: the paper stayed white.
        key={html}
        srcDoc={html}
        title={title}
        sandbox=""
        style={{
          display: 'block',
          width,
          height: `${100 / scale}%`,
          margin: scale < 1 ? 0 : '0 auto',
          border: 0,
          backgroundColor: '#fff',
          transform: `scale(${scale})`,
          transformOrigin: '0 0',
        }}
      />
    </div>
  );
}
