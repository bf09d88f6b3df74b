/** @jsxImportSource preact */
import type { Ref } from 'preact';
import {
  getCustomerValueCardBadge,
  getVisibleCustomerValuePrograms,
} from '@/apps/korvel/services/customers/valuePrograms';
import { qrPath } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import { tradeLogo, tradeOf } from '@/apps/public/kit/trades';
import type { ProgramCard, PublicCustomerCard } from './customerCard';

// Drawn as one picture, so that what a customer saves is what they see. The same plastic as in the app, on 1000 by 630.

const DARK = '#2e1d00';
/**
 * Offsets in percent, each with its colour. They run diagonally, from the top left corner to the
 * bottom right, because the gradient ends at 1 in both directions. An offset is also the key of
 * its stop, so it may occur only once.
 */
const METAL: ReadonlyArray<readonly [number, string]> = [
  [0, '#4C3100'],
  [18, '#C9972F'],
  [42, '#FFF0A8'],
  [64, '#C88C20'],
  [84, '#F7D56B'],
  [100, '#5B3900'],
];

/**
 * The background, which has to come first in the picture: SVG has no layers, and what is drawn
 * later covers what came before. The "edge" clip cuts off the two circles where they reach past
 * the card. The "tile" clip is defined here but used by GoldCard, for the logo.
 */
const Plastic = () => (
  <>
    <defs>
      <linearGradient id="metal" x2="1" y2="1">
        {METAL.map(([offset, color]) => (
          <stop key={offset} offset={`${offset}%`} stop-color={color} />
        ))}
      </linearGradient>
      <linearGradient id="panel" x2="0" y2="1">
        <stop stop-color="#FFF5BE" stop-opacity=".54" />
        <stop offset="1" stop-color="#704400" stop-opacity=".18" />
      </linearGradient>
      <clipPath id="edge">
        <rect width="1000" height="630" rx="62" />
      </clipPath>
      <clipPath id="tile">
        <rect x="46" y="44" width="84" height="84" rx="20" />
      </clipPath>
    </defs>
    <g clip-path="url(#edge)" fill="none">
      <path fill="url(#metal)" d="M0 0h1000v630H0z" />
      <rect
        x="15"
        y="15"
        width="970"
        height="600"
        rx="48"
        stroke="#FFF6C8"
        stroke-opacity=".68"
        stroke-width="3"
      />
      <rect
        x="31"
        y="31"
        width="938"
        height="568"
        rx="39"
        fill="url(#panel)"
        stroke="#4E3000"
        stroke-opacity=".38"
        stroke-width="2"
      />
      <circle cx="860" cy="-20" r="250" fill="#FFF8D3" fill-opacity=".13" />
      <circle cx="75" cy="670" r="255" fill="#321C00" fill-opacity=".12" />
      <path
        d="M70 504C300 420 420 560 600 470S820 350 950 365"
        stroke="#FFF4B3"
        stroke-opacity=".23"
        stroke-width="5"
      />
      <path
        d="M70 526C300 442 420 582 600 492S820 372 950 385"
        stroke="#5A3500"
        stroke-opacity=".17"
        stroke-width="3"
      />
    </g>
  </>
);

interface LineProps {
  x: number;
  y: number;
  size: number;
  /** The same in every language, as on plastic. */
  says: string;
  /** A longer text is set smaller. */
  room?: number;
  color?: string;
  weight?: number;
  anchor?: 'middle' | 'end';
}

/**
 * SVG neither wraps nor shrinks text, so the size is estimated from the number of letters, each
 * taken as about 0.7 of the font size wide. With room for 360 and a size of 42, 12 letters keep
 * 42, while 20 letters get 360 / 20 * 1.42 = 25.56. An empty text divides by zero, which gives
 * Infinity, and so keeps its full size.
 */
const Line = ({ x, y, size, says, room = 900, color = DARK, weight = 800, anchor }: LineProps) => (
  <text
    x={x}
    y={y}
    fill={color}
    font-size={Math.min(size, (room / says.length) * 1.42)}
    font-weight={weight}
    text-anchor={anchor}
  >
    {says}
  </text>
);

/**
 * Outlines within a square of 24 by 24. Medallion relies on that when it centres them.
 */
const ICONS = {
  points: 'M4 11v9h16v-9M3 7h18v4H3zM12 7v13M12 7C9 7 7 5.500 8 4s3.500 0 4 3c.5-3 3-4.500 4-3s-1 3-4 3',
  punch:
    'M5 21h14M5 17h14v-2.500c0-1.500-1-2-2.500-2H14c0-3 1.500-4 1.500-6a3.500 3.500 0 0 0-7 0c0 2 1.500 3 1.500 6H7.500C6 12.500 5 13 5 14.500z',
  membership:
    'M13 8a4 4 0 1 1-8 0 4 4 0 0 1 8 0M2 20c0-4 3-6 7-6 1.500 0 2.700.3 3.700.8M20.500 15.500a2.500 2.500 0 1 1-5 0 2.500 2.500 0 0 1 5 0M16.500 17.800 16 21.500l2-1 2 1-.5-3.700',
};

/**
 * Scaled by 1.83, an outline of 24 becomes about 44 wide; moving it by -22 both ways puts its
 * middle on the centre of the circle, which is at x and y.
 */
const Medallion = ({ kind, x, y }: { kind: keyof typeof ICONS; x: number; y: number }) => (
  <g transform={`translate(${x} ${y})`}>
    <circle r="31" fill={DARK} stroke="#F7D56B" stroke-width="4" />
    <path
      d={ICONS[kind]}
      transform="translate(-22 -22) scale(1.83)"
      fill="none"
      stroke="#FFE79A"
      stroke-width="1.8"
      stroke-linejoin="round"
    />
  </g>
);

/**
 * The time zone is fixed, so the month does not depend on where the phone is. "2026-06-01" is
 * midnight in Greenwich and morning in Manila, hence JUN 2026; a phone in America would otherwise
 * show May.
 */
const month = (date: string) =>
  new Date(date)
    .toLocaleDateString('en-PH', { month: 'short', year: 'numeric', timeZone: 'Asia/Manila' })
    .toUpperCase();
/**
 * A value below zero is shown as 0, and thousands are grouped: 12500 becomes 12,500.
 */
const count = (value: number) => Math.max(0, value).toLocaleString('en-PH');
const MOST_STAMPS = 20;

/**
 * Draws the stamps in two rows, the upper one longer by one when their number is odd: 7 gives 4
 * and 3. Circles and numbers are sized from the step, so they shrink together when there are many.
 */
function Stamps({ collected, target }: { collected: number; target: number }) {
  // Between 2 and 20 circles, whatever the target. With a target of 30 all 20 are filled once 20
  // stamps are collected; the exact numbers are in the line that Section writes above.
  const drawn = Math.min(MOST_STAMPS, Math.max(2, target));
  const across = Math.ceil(drawn / 2);
  // A row is at most 530 wide and so ends by 576, left of the QR panel, which begins at 606. Ten
  // stamps are 5 across at 70 each; twenty are 10 across at 53.
  const step = Math.min(70, 530 / across);
  return (
    <>
      {Array.from({ length: drawn }, (_, index) => {
        // The half step puts a circle in the middle of its place. With 5 across and a step of 70,
        // index 0 is at 81, 404 and index 5 right below it at 81, 474.
        const [x, y] = [46 + step * ((index % across) + 0.5), index < across ? 404 : 404 + step];
        const isStamped = index < collected;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the stamps are nothing but their places.
          <g key={index}>
            <circle
              cx={x}
              cy={y}
              r={step * 0.42}
              fill={isStamped ? DARK : '#FFFDF3'}
              fill-opacity={isStamped ? 1 : 0.5}
              stroke={DARK}
              stroke-width="3"
            />
            <Line
              x={x}
              y={y + step * 0.16}
              size={step * 0.44}
              says={isStamped ? '✓' : String(index + 1)}
              color={isStamped ? '#FFE79A' : DARK}
              anchor="middle"
            />
          </g>
        );
      })}
    </>
  );
}

/**
 * Text and colour for a membership's status. One that is not listed is shown as MEMBER in the dark
 * colour.
 */
const STATES: Readonly<Record<string, readonly [string, string]>> = {
  expired: ['EXPIRED', '#991B1B'],
  active: ['ACTIVE MEMBER', '#14532D'],
  pending_payment: ['PAYMENT PENDING', '#7C2D12'],
};

interface SectionProps {
  card: ProgramCard;
  x: number;
  isAlone: boolean;
  /**
   * What the customer can claim, taken from the whole card and not from this program's
   * current_value.
   */
  points: number;
}

/**
 * Draws one program in the band between the cardholder's name and the member id. Stamps start at
 * 46 and ignore x and isAlone, as they take the full width. Points and membership move with x and
 * are set smaller when they share the band. A kind that is neither punch nor points is drawn as a
 * membership.
 */
function Section({ card, x, isAlone, points }: SectionProps) {
  const { kind, current_value, configuration, status, joined_at, expires_at } = card;
  if (kind === 'punch') {
    // Without a target the card is drawn for ten stamps.
    const target = configuration.targetCount ?? 10;
    return (
      <>
        <Line x={46} y={352} size={26} says={`PUNCH CARD · ${current_value}/${target} STAMPS`} room={540} />
        <Stamps collected={current_value} target={target} />
      </>
    );
  }
  if (kind === 'points') {
    return (
      <>
        <Line x={x} y={352} size={24} says="LOYALTY POINTS" />
        <Medallion kind="points" x={x + 33} y={414} />
        <Line x={x + 80} y={444} size={isAlone ? 86 : 58} says={count(points)} room={isAlone ? 250 : 170} />
        <Line x={x} y={490} size={22} says="AVAILABLE POINTS" />
      </>
    );
  }
  const [state, color] = STATES[status] ?? ['MEMBER', DARK];
  return (
    <>
      <Line x={x} y={352} size={24} says="MEMBERSHIP" />
      <Medallion kind="membership" x={x + 33} y={414} />
      <Line
        x={x + 78}
        y={424}
        size={isAlone ? 40 : 25}
        says={state}
        color={color}
        room={isAlone ? 460 : 185}
      />
      <Line
        x={x}
        y={470}
        size={20}
        says={joined_at ? `SINCE ${month(joined_at)}` : 'MEMBER BENEFITS'}
        room={270}
      />
      <Line
        x={x}
        y={496}
        size={20}
        says={expires_at ? `VALID THRU ${month(expires_at)}` : 'EXPIRY REQUIRED'}
        room={270}
      />
    </>
  );
}

/** Which cards are on which side: stamps need the room of a side of their own. */
export function sidesOf(programs: readonly ProgramCard[]) {
  const all = getVisibleCustomerValuePrograms(
    programs as ReadonlyArray<ProgramCard & { expiresAt?: string }>,
  );
  const back = all.filter(({ kind }) => kind === 'punch');
  const front = all.filter(({ kind }) => kind !== 'punch');
  // Flipping needs something on both sides. A customer with stamps only has an empty front, so
  // GoldCard shows all instead of either side.
  return { all, front, back, canFlip: front.length > 0 && back.length > 0 };
}

export interface GoldCardProps {
  card: PublicCustomerCard;
  number: string;
  link: string;
  /**
   * Has no effect unless both sides have cards.
   */
  isBack: boolean;
  /**
   * Gives the caller the svg element itself.
   */
  drawing: Ref<SVGSVGElement>;
}

export function GoldCard({ card, number, link, isBack, drawing }: GoldCardProps) {
  const { all, front, back, canFlip } = sidesOf(card.programs);
  const rows = canFlip ? (isBack ? back : front) : all;
  // Sections are 285 apart, so two start at 46 and 331. A third would start at 616, beneath the QR
  // panel.
  const shown = rows.length > 2 ? rows.slice(0, 2) : rows;
  const badge = canFlip
    ? `${isBack ? 'BACK' : 'FRONT'} - TAP TO FLIP`
    : all.length
      ? getCustomerValueCardBadge(all)
      : 'ACTIVE';
  // The back is asked for before the front is counted, since front still holds its two cards while
  // the stamps are being shown.
  const title =
    all.length === 0
      ? 'PREMIUM LOYALTY'
      : canFlip && isBack
        ? 'PUNCH REWARDS'
        : front.length === 2
          ? 'POINTS + MEMBERSHIP'
          : 'PREMIUM VALUE CARD';
  // The box cannot grow with its text, so its width is reckoned at 15.4 a letter, plus 68 for the
  // dot and the margins. ACTIVE gives 6 * 15.4 + 68 = 160.4. The box is placed from its right edge
  // at 954, in line with the QR panel, and grows to the left.
  const width = badge.length * 15.4 + 68;
  // The path is size units wide, which differs with the link. Scaling by 308 / size makes it 308
  // each time, leaving a margin of 20 on each side of the panel of 348.
  const { path, size } = qrPath(link);
  const { name } = tradeOf(card.business_vertical);
  return (
    <svg
      ref={drawing}
      class="gold"
      xmlns="http://www.w3.org/2000/svg"
      viewBox="0 0 1000 630"
      font-family="Roboto, Helvetica Neue, Arial, sans-serif"
      role="img"
      aria-label={say('{trade} card of {name}', { trade: name, name: card.public_label })}
    >
      <Plastic />
      <image
        href={tradeLogo(card.business_vertical)}
        x="46"
        y="44"
        width="84"
        height="84"
        clip-path="url(#tile)"
      />
      <Line x={150} y={82} size={42} says={name} room={360} />
      <Line x={150} y={119} size={25} says={title} room={390} />
      <rect x={954 - width} y="54" width={width} height="60" rx="30" fill={DARK} />
      <circle cx={954 - width + 28} cy="84" r="8" fill="#86EFAC" />
      <Line x={954 - width + 46} y={93} size={25} says={badge} color="#FFE79A" />
      <Line x={46} y={186} size={36} says={card.business_name} room={530} />
      <Line x={46} y={234} size={24} says="CARDHOLDER" />
      <Line x={46} y={286} size={52} says={card.public_label} room={540} />
      {shown.length === 0 ? (
        <>
          <Line x={46} y={352} size={24} says="AVAILABLE POINTS" />
          <Line x={46} y={440} size={92} says={count(card.available_to_claim)} room={420} />
        </>
      ) : (
        shown.map((each, index) => (
          <Section
            key={each.id}
            card={each}
            x={46 + index * 285}
            isAlone={shown.length === 1}
            points={card.available_to_claim}
          />
        ))
      )}
      <Line x={46} y={548} size={22} says="MEMBER ID" />
      <Line x={46} y={582} size={28} says={number} />
      <rect x="606" y="196" width="348" height="348" rx="30" fill="#FFFDF3" stroke={DARK} stroke-width="4" />
      <path d={path} fill={DARK} transform={`translate(626 216) scale(${308 / size})`} />
      <Line x={780} y={578} size={25} says="SCAN MEMBER PASS" anchor="middle" />
    </svg>
  );
}
