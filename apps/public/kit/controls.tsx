/** @jsxImportSource preact */
import type { ComponentChildren } from 'preact';
import { useEffect, useId, useRef, useState } from 'preact/hooks';
import { encode } from 'uqr';
import { say } from './say';

interface ButtonProps {
  label: string;
  /** Shown while it works. */
  busyLabel?: string;
  busy?: boolean;
  disabled?: boolean;
  main?: boolean;
  /** Says what the button belongs to, for whoever does not see that. */
  about?: string;
  onPress: () => void;
}

/**
 * A busy button is disabled as well, so it takes no press while it works. With `about` set, the
 * aria-label replaces the visible text for screen readers, and it stays the same while the busy
 * label shows.
 */
export const Button = ({
  label,
  busyLabel,
  busy = false,
  disabled = false,
  main,
  about,
  onPress,
}: ButtonProps) => (
  <button
    type="button"
    class={`button${main ? ' main' : ''}${busy ? ' busy' : ''}`}
    disabled={disabled || busy}
    aria-label={about && `${label}: ${about}`}
    onClick={onPress}
  >
    {busy ? (busyLabel ?? '…') : label}
  </button>
);

interface FieldProps {
  label: string;
  value: string;
  type?: 'text' | 'tel' | 'email' | 'password';
  inputMode?: 'decimal' | 'numeric';
  autocomplete?: 'name' | 'tel' | 'email' | 'organization' | 'street-address';
  autocapitalize?: 'off';
  rows?: number;
  onChange: (value: string) => void;
}

/**
 * Giving `rows` turns the field into a textarea, which takes up to 500 characters instead of 120
 * and ignores type, inputMode and autocapitalize. The caller holds the value: each input event
 * hands over the raw text, untrimmed.
 */
export function Field({ label, rows, type = 'text', onChange, ...input }: FieldProps) {
  const id = useId();
  const typed = (event: { currentTarget: { value: string } }) => onChange(event.currentTarget.value);
  return (
    <label for={id}>
      {label}
      {rows ? (
        <textarea
          id={id}
          class="field"
          rows={rows}
          value={input.value}
          maxLength={500}
          autocomplete={input.autocomplete}
          onInput={typed}
        />
      ) : (
        <input
          id={id}
          class="field"
          // Each kind has types of its own.
          type={type as 'text'}
          maxLength={120}
          {...input}
          onInput={typed}
        />
      )}
    </label>
  );
}

interface ChoicesProps<Key extends string> {
  title: string;
  options: ReadonlyArray<{ key: Key; label: string }>;
  chosen: string;
  onChoose: (key: Key) => void;
}

/**
 * The title is also the name that groups the radio buttons, so two sets on one page need different
 * titles. A `chosen` that matches no key leaves all of them unmarked.
 */
export const Choices = <Key extends string>({ title, options, chosen, onChoose }: ChoicesProps<Key>) => (
  <fieldset class="choices">
    <legend>{title}</legend>
    {options.map(({ key, label }) => (
      <label key={key} class={`choice${key === chosen ? ' on' : ''}`}>
        <input type="radio" name={title} checked={key === chosen} onChange={() => onChoose(key)} />
        {label}
      </label>
    ))}
  </fieldset>
);

interface SheetProps {
  title: string;
  subtitle?: string;
  onClose: () => void;
  children: ComponentChildren;
}

/** A sheet at the thumb on a phone, in the middle of a larger screen. */
export function Sheet({ title, subtitle, onClose, children }: SheetProps) {
  const sheet = useRef<HTMLDialogElement>(null);
  // Runs once after the first render, because showModal needs a dialog that is already in the
  // document.
  useEffect(() => {
    const { current } = sheet;
    // Browsers of before have none: there it stands in the page.
    if (current?.showModal) current.showModal();
    else current?.setAttribute('open', '');
  }, []);
  // A click has the dialog itself as its target only outside the inner sheet div, on the backdrop
  // for instance; clicks on the content have a target further in and close nothing. The component
  // merely reports through onClose: the caller takes the sheet away by no longer rendering it.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser closes it by the Escape key.
    <dialog
      ref={sheet}
      aria-label={title}
      onClose={onClose}
      onClick={({ target }) => target === sheet.current && onClose()}
    >
      <div class="sheet">
        <div class="row">
          <div class="grow">
            <h2>{title}</h2>
            {subtitle ? <p class="muted">{subtitle}</p> : null}
          </div>
          <button type="button" class="close" aria-label={say('Close')} onClick={onClose}>
            ×
          </button>
        </div>
        {children}
      </div>
    </dialog>
  );
}

/** The dark squares of a code, in a grid of `size`. */
export function qrPath(value: string) {
  // No border is drawn, so the light margin that scanners need has to come from the page around
  // the code.
  const { data, size } = encode(value, { border: 0 });
  // Each dark square becomes a closed path of one unit: the one at x 3, y 2 gives "M3 2h1v1h-1z".
  // Light squares give an empty list, which flatMap drops.
  const path = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return { path: path.join(''), size };
}

export function Qr({ value, name, width }: { value: string; name: string; width: number }) {
  const { path, size } = qrPath(value);
  // The viewBox counts in squares and the width in pixels, so a code of 21 squares drawn 210 wide
  // gets 10 pixels for each.
  return (
    <svg class="qr" role="img" aria-label={name} width={width} height={width} viewBox={`0 0 ${size} ${size}`}>
      <path d={path} />
    </svg>
  );
}

/** One act at a time: a second press waits for the first. */
export function useWork() {
  const [working, setWorking] = useState<string>();
  // The lock is a ref because it changes at once. The state shows only with the next render, and
  // two quick presses could both pass before that.
  const now = useRef<string | null>(null);
  const work = async (name: string, act: () => Promise<unknown>) => {
    // A press during another act is dropped, not queued. An act needs a name that is not empty,
    // since an empty one would not hold the lock.
    if (now.current) return;
    now.current = name;
    setWorking(name);
    try {
      // An error from the act still reaches the caller, after the lock has been released.
      await act();
    } finally {
      now.current = null;
      setWorking(undefined);
    }
  };
  return { working, work };
}

export const Notice = ({ text, bad }: { text: string; bad?: boolean }) => (
  <p class={`notice${bad ? ' bad' : ''}`} role="status">
    {text}
  </p>
);
