/*
 * Draws still pictures of a till's screens as SVG: product grid, cart, checkout, payment, receipt,
 * sales list, void, PIN, parked orders, split payment and refund. Each exported component spreads
 * its props into MockScreen first and sets its own attributes after, so its own values win.
 * MockScreen's child function receives the frame's width and height, and positions are worked out
 * from these, while `lit` turns the same frame into one point on the picture. Nothing is computed
 * from the goods: amounts are typed in as text and have to agree by hand, both within a picture
 * and between pictures that show the same sale.
 */
import { Circle, G, Line, Rect } from 'react-native-svg';
import {
  Amount,
  Btn,
  Card,
  Field,
  ink,
  MockScreen,
  Rule,
  SvgCaption,
  SvgCheck,
  SvgText,
  SvgTitle,
  Table,
  type VisualProps,
} from './kit';

/**
 * These three names are shared so that the same goods appear in the grid, checkout, receipt and
 * refund pictures. They also end up in React keys there, so they must stay different from one
 * another.
 */
const cocoa = 'Cocoa Mix 400g';
const rice = 'Rice 1kg';
const eggs = 'Egg 10pcs';

interface TileProps {
  x: number;
  y: number;
  w: number;
  /**
   * Has to be more than 30, because the swatch is drawn `h - 30` high. The swatch ends 26 above
   * the tile's bottom edge, which leaves room for the name and, 10 below it, the price.
   */
  h: number;
  name: string;
  price: string;
  /**
   * Fill colour of the block that stands in for a product photo.
   */
  swatch: string;
  highlighted: boolean;
}

/** A product as it stands on the shelf of the till. */
const Tile = ({ x, y, w, h, name, price, swatch, highlighted }: TileProps) => (
  <>
    <Card x={x} y={y} w={w} h={h} highlighted={highlighted} />
    <Rect x={x + 4} y={y + 4} width={w - 8} height={h - 30} rx={5} fill={swatch} />
    <SvgText x={x + 6} y={y + h - 15} fontSize={8} fill={ink.text}>
      {name}
    </SvgText>
    <SvgText x={x + 6} y={y + h - 5} fontSize={8} fontWeight="700" fill={ink.brandMid}>
      {price}
    </SvgText>
  </>
);

/**
 * Picked by a product's position, not by its name, so reordering goods changes their colours. Six
 * entries cover the largest grid here; a seventh product would fall back to the border colour.
 */
const swatches = ['#C8E6C9', '#FFE0B2', '#BBDEFB', '#D7CCC8', '#B3E5FC', '#FFF0C2'];

/**
 * Shop front of the till, with tabs on top, a two by two product grid on the left and the cart on
 * the right. The cart's figures are literal: 2 x ₱70 is ₱140, plus ₱280 gives the ₱420 total. A
 * changed price means changing the cart line and the total too.
 */
export function PosWelcomeVisual(props: VisualProps) {
  // The first tab is the active one. It sits centred at x 23 in a pill running from 6 to 40, while
  // the others start at 48 and are spaced by a third of the remaining width.
  const tabs = ['POS', 'Parked Orders', 'Returns', 'Shift Summary'];
  const goods = [
    ['Cola', '₱70'],
    ['Rice 5kg', '₱280'],
    ['Sardines', '₱28'],
    ['Coffee', '₱12'],
  ] as const;
  // Shared by `lit` and the drawing, so the lit point stays on the first tile when the layout
  // changes. The 24 is two side margins and one gap of 8; the 82 is the 66 above the grid, a gap
  // of 8 and a bottom margin of 8. A 300 by 190 frame gives tiles 75 wide and 54 high.
  const tile = ({ width, height }: { width: number; height: number }) => {
    const w = (width * 0.58 - 24) / 2;
    const h = (height - 82) / 2;
    return {
      w,
      h,
      // Fills the grid row by row, two to a row. In a 300 by 190 frame, index 3 lands at x 8 + 83
      // = 91 and y 66 + 62 = 128, so its bottom edge is at 182, 8 short of the frame.
      at: (index: number) => [8 + (index % 2) * (w + 8), 66 + Math.floor(index / 2) * (h + 8)] as const,
    };
  };
  return (
    <MockScreen
      {...props}
      tall={190}
      lit={(frame) => {
        // Centre of the tile at index 0, which is also the one drawn highlighted.
        const { w, h } = tile(frame);
        return [8 + w / 2, 66 + h / 2];
      }}
    >
      {(frame) => {
        const { width, height } = frame;
        const { w, h, at } = tile(frame);
        // Must use the same 0.58 share as `tile`, or the grid and the cart would overlap or drift
        // apart. At width 300 the cart starts at 174 and is 118 wide, leaving 8 on the right.
        const side = width * 0.58;
        const cart = width - side - 8;
        return (
          <>
            <Rect width={width} height={34} fill={ink.surface} />
            {tabs.map((tab, index) => (
              <G key={tab}>
                {index ? null : <Rect x={6} y={8} width={34} height={18} rx={9} fill={ink.brand} />}
                <SvgText
                  x={index ? 48 + (index - 1) * ((width - 52) / 3) : 23}
                  y={20.5}
                  fontSize={8}
                  fontWeight="600"
                  textAnchor={index ? 'start' : 'middle'}
                  fill={index ? ink.muted : ink.surface}
                >
                  {tab}
                </SvgText>
              </G>
            ))}
            <Rect x={8} y={40} width={side - 16} height={20} rx={10} fill={ink.surface} stroke={ink.border} />
            <Circle cx={19} cy={49} r={3.5} fill="none" stroke={ink.brandMid} strokeWidth={1.3} />
            <Line x1={21.5} y1={51.5} x2={24.5} y2={54.5} stroke={ink.brandMid} strokeWidth={1.3} />
            <SvgText x={29} y={53} fontSize={7} fill={ink.muted}>
              Search product or scan barcode...
            </SvgText>
            {goods.map(([name, price], index) => {
              const [x, y] = at(index);
              return (
                <Tile
                  key={name}
                  x={x}
                  y={y}
                  w={w}
                  h={h}
                  name={name}
                  price={price}
                  swatch={swatches[index] ?? ink.border}
                  highlighted={index === 0}
                />
              );
            })}
            <Card x={side} y={40} w={cart} h={height - 48} />
            <SvgText x={side + 8} y={55} fontSize={10} fontWeight="700" fill={ink.text}>
              Cart
            </SvgText>
            <Amount x={side + 8} y={72} w={cart - 16} size={8} label="Cola 1.5L x 2" value="₱140" />
            <Amount x={side + 8} y={87} w={cart - 16} size={8} label="Rice 5kg x 1" value="₱280" />
            <Rule x={side + 8} y={height - 56} w={cart - 16} />
            <Amount
              bold
              x={side + 8}
              y={height - 43}
              w={cart - 16}
              label="Total"
              value="₱420"
              fill={ink.brand}
            />
            <Btn primary x={side + 8} y={height - 34} w={cart - 16} label="Checkout" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Six products, three to a row. The `lit` formula repeats the tile size below in halved form:
 * (width - 40) / 6 is half a tile's width and (height - 32) / 4 half its height, so it gives the
 * centre of the first tile. Change both places together.
 */
export function PosGridVisual(props: VisualProps) {
  const goods = [
    [cocoa, '₱85'],
    [rice, '₱55'],
    [eggs, '₱120'],
    ['Soap', '₱28'],
    ['Water 1L', '₱18'],
    ['Bread', '₱35'],
  ] as const;
  return (
    <MockScreen
      {...props}
      tall={130}
      lit={({ width, height }) => [12 + (width - 40) / 6, 12 + (height - 32) / 4]}
    >
      {({ width, height }) => {
        // The 40 is two margins of 12 and two gaps of 8, the 32 two margins and one gap. At 310 by
        // 130 a tile is 90 by 49, and index 4 falls in the middle of the second row, at x 110 and
        // y 69.
        const [w, h] = [(width - 40) / 3, (height - 32) / 2];
        return goods.map(([name, price], index) => (
          <Tile
            key={name}
            x={12 + (index % 3) * (w + 8)}
            y={12 + Math.floor(index / 3) * (h + 8)}
            w={w}
            h={h}
            name={name}
            price={price}
            swatch={swatches[index] ?? ink.border}
            highlighted={index === 0}
          />
        ));
      }}
    </MockScreen>
  );
}

/**
 * One cart line with its quantity stepper. The lit point is the centre of the plus key: its left
 * edge at width - 100 plus half of 26 gives width - 87, and `keys` plus 13 gives height / 2 + 21.
 * The quantity 2 and the ₱170 beside it follow from ₱85 apiece.
 */
export function PosQtyVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={92} lit={({ width, height }) => [width - 87, height / 2 + 21]}>
      {({ width, height }) => {
        const keys = height / 2 + 8;
        // Measured from the right edge so the stepper stays clear of the amount. Boxes are 26 wide
        // and step by 34, so the quantity box at `minus + 34` leaves a gap of 8 on either side.
        const [minus, plus] = [width - 168, width - 100];
        return (
          <>
            <SvgCaption y={18}>CART</SvgCaption>
            <Card x={12} y={26} w={width - 24} h={height - 38} />
            <SvgText x={22} y={42} fontSize={10} fontWeight="600" fill={ink.text}>
              {cocoa}
            </SvgText>
            <SvgText x={width - 22} y={42} fontSize={9} textAnchor="end" fill={ink.muted}>
              ₱85.00 / pc
            </SvgText>
            {[
              { x: minus, sign: '-', fill: ink.bg, color: ink.text },
              { x: minus + 34, sign: '2', fill: ink.surface, color: ink.text },
              { x: plus, sign: '+', fill: ink.brand, color: ink.surface },
            ].map(({ x, sign, fill, color }) => (
              <G key={sign}>
                <Rect x={x} y={keys} width={26} height={26} rx={8} fill={fill} stroke={ink.border} />
                <SvgText
                  x={x + 13}
                  y={keys + 17.5}
                  fontSize={13}
                  fontWeight="700"
                  textAnchor="middle"
                  fill={color}
                >
                  {sign}
                </SvgText>
              </G>
            ))}
            <SvgText
              x={width - 20}
              y={keys + 17.5}
              fontSize={13}
              fontWeight="700"
              textAnchor="end"
              fill={ink.brand}
            >
              ₱170
            </SvgText>
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Order summary whose figures are carried into the payment and receipt pictures: 170 + 55 + 120 is
 * 345, 12% of that is 41.40, and together they make ₱386.40. The lit point is the middle of the
 * Checkout button, 15 below its top at height - 38.
 */
export function PosCheckoutVisual(props: VisualProps) {
  // Three rows of 22 starting at y 22 end at 88, just above the rule fixed at 96. A fourth would
  // reach 110 and run into the subtotal, so the lines below would have to move down. The labels
  // serve as keys and must differ.
  const rows = [
    [`${cocoa} x 2`, '₱170.00'],
    [`${rice} x 1`, '₱55.00'],
    [`${eggs} x 1`, '₱120.00'],
  ];
  return (
    <MockScreen {...props} tall={188} lit={({ width, height }) => [width / 2, height - 23]}>
      {({ width, height }) => (
        <>
          <SvgCaption y={16}>ORDER SUMMARY</SvgCaption>
          {rows.map(([label = '', value = ''], index) => (
            <G key={label}>
              <Rect
                x={12}
                y={22 + index * 22}
                width={width - 24}
                height={22}
                fill={ink.surface}
                stroke={ink.border}
                strokeWidth={0.5}
              />
              <Amount x={20} y={36 + index * 22} w={width - 40} label={label} value={value} />
            </G>
          ))}
          <Rule x={12} y={96} w={width - 24} />
          <Amount x={20} y={109} w={width - 40} label="Subtotal" value="₱345.00" />
          <Amount x={20} y={122} w={width - 40} label="Tax (12%)" value="₱41.40" />
          <Amount
            bold
            x={20}
            y={138}
            w={width - 40}
            size={12}
            label="Total"
            value="₱386.40"
            fill={ink.brand}
          />
          <Btn primary x={16} y={height - 38} w={width - 32} h={30} label="Checkout" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * Payment choice for the ₱386.40 from checkout. The first method counts as chosen: index 0 is
 * falsy, which selects the bold weight and brand colour. The lit point is that card's centre,
 * written out with the same margins as the grid below.
 */
export function PosPaymentVisual(props: VisualProps) {
  return (
    <MockScreen
      {...props}
      tall={130}
      lit={({ width, height }) => [12 + (width - 32) / 4, 46 + (height - 66) / 4]}
    >
      {({ width, height }) => {
        // Two cards across and two down. The 32 is two margins of 12 and a gap of 8; the 66 is the
        // 46 above the cards, the gap of 8 and 12 at the bottom.
        const [w, h] = [(width - 32) / 2, (height - 66) / 2];
        return (
          <>
            <SvgTitle>Choose Payment</SvgTitle>
            <SvgText x={12} y={37} fontSize={14} fontWeight="700" fill={ink.brand}>
              ₱386.40
            </SvgText>
            {['Payment', 'Card', 'GCash', 'Maya'].map((method, index) => {
              const [x, y] = [12 + (index % 2) * (w + 8), 46 + Math.floor(index / 2) * (h + 8)];
              return (
                <G key={method}>
                  <Card x={x} y={y} w={w} h={h} highlighted={index === 0} />
                  <SvgText
                    x={x + w / 2}
                    y={y + h / 2 + 4}
                    fontSize={11}
                    fontWeight={index ? '500' : '700'}
                    textAnchor="middle"
                    fill={index ? ink.text : ink.brand}
                  >
                    {method}
                  </SvgText>
                </G>
              );
            })}
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Paper receipt for the checkout sale. Its total includes the ₱41.40 tax, which is why it is
 * higher than the ₱345 the three lines add up to.
 */
export function PosReceiptVisual(props: VisualProps) {
  // Drawn at y 57, 71 and 85, between dashed rules at 43 and 93. One more line would land at 99,
  // below the second rule.
  const lines = [
    [cocoa, '₱170'],
    [rice, '₱55'],
    [eggs, '₱120'],
  ] as const;
  return (
    <MockScreen {...props} tall={164} lit={({ width, height }) => [width / 2, height - 26]}>
      {({ width, height }) => {
        // 0.16 on either side of 0.68 makes the whole width, so the paper stays centred; change
        // one and the other must follow.
        const [x, w] = [width * 0.16, width * 0.68];
        return (
          <>
            <Card x={x} y={8} w={w} h={height - 16} r={4} />
            <SvgText x={width / 2} y={25} fontSize={11} fontWeight="700" textAnchor="middle" fill={ink.brand}>
              KORVEL
            </SvgText>
            <SvgText x={width / 2} y={36} fontSize={8} textAnchor="middle" fill={ink.muted}>
              Official Receipt
            </SvgText>
            <Rule dashed x={x + 10} y={43} w={w - 20} />
            {lines.map(([label, value], index) => (
              <Amount key={label} x={x + 12} y={57 + index * 14} w={w - 24} label={label} value={value} />
            ))}
            <Rule dashed x={x + 10} y={93} w={w - 20} />
            <Amount
              bold
              x={x + 12}
              y={109}
              w={w - 24}
              size={11}
              label="TOTAL"
              value="₱386.40"
              fill={ink.brand}
            />
            <Btn primary x={x + 12} y={height - 36} w={w - 24} label="Print Receipt" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Four columns. The voided and list pictures place their own badges at three quarters of the
 * table's width, where the last of four equal columns begins, so adding a column here would
 * misplace them.
 */
const listHead = ['Time', 'Ref', 'Amount', 'Status'];
/**
 * Shared by three pictures, and the order matters. The first sale carries the checkout total, and
 * the second, TXN-002, is the one highlighted, voided and struck through elsewhere.
 */
const sales = [
  ['09:14 AM', 'TXN-001', '₱386.40', 'Paid'],
  ['10:22 AM', 'TXN-002', '₱145.00', 'Paid'],
  ['11:05 AM', 'TXN-003', '₱820.00', 'Paid'],
  ['12:33 PM', 'TXN-004', '₱220.50', 'Paid'],
];

/**
 * Sales list with the second row highlighted. The lit point's y of 85 fits this table's start at
 * 30 and pitch of 26, so it has to be moved along with them.
 */
export function PosTransactionsVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={158} lit={({ width }) => [width - 30, 85]}>
      {({ width }) => (
        <>
          <SvgTitle>Transactions</SvgTitle>
          <Table
            x={8}
            y={30}
            w={width - 16}
            head={listHead}
            rows={sales}
            pitch={26}
            row={(index) => ({ highlighted: index === 1 })}
          />
        </>
      )}
    </MockScreen>
  );
}

/**
 * The same list after the void, cut to three sales. The table still writes "Paid" for TXN-002, so
 * the void state is painted on top of it at fixed heights: badge and strike line are both centred
 * on y 85. Keep the table's `y` and `pitch` in step with the picture before it.
 */
export function PosVoidedVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={132} eye={85}>
      {({ width }) => {
        // Left edge of the status column; at width 320 it is 8 + 228 = 236. Two rectangles go on
        // the same spot: the opaque one hides "Paid", and the red one over it is only about 13%
        // opaque (hex alpha 22), so without the first the old word would show through.
        const badge = 8 + ((width - 16) * 3) / 4;
        return (
          <>
            <SvgTitle>Transactions</SvgTitle>
            <Table x={8} y={30} w={width - 16} head={listHead} rows={sales.slice(0, 3)} pitch={26} />
            <Rect x={badge + 2} y={77} width={40} height={16} rx={8} fill={ink.surface} />
            <Rect x={badge + 2} y={77} width={40} height={16} rx={8} fill={`${ink.red}22`} stroke={ink.red} />
            <SvgText x={badge + 22} y={88} fontSize={8} fontWeight="700" textAnchor="middle" fill={ink.red}>
              VOID
            </SvgText>
            <Line x1={12} x2={badge - 2} y1={85} y2={85} stroke={ink.red} strokeWidth={1.5} opacity={0.5} />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Dialog for voiding TXN-002, whose reference and amount are repeated here from the sales list.
 * SVG paints in document order, so the dimming rectangle has to come before the card, or it would
 * darken the dialog as well.
 */
export function PosVoidVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={176} lit={({ width, height }) => [width / 2, height - 30]}>
      {({ width, height }) => {
        const [x, w] = [width * 0.09, width * 0.82];
        // Width of one reason chip: the card's inner margins of 12 twice, plus the gap of 8, make
        // the 32. At width 300 the card is 246 wide and a chip 107.
        const half = (w - 32) / 2;
        return (
          <>
            <Rect width={width} height={height} fill={ink.text} opacity={0.35} />
            <Card x={x} y={8} w={w} h={height - 16} r={14} />
            <SvgTitle x={x + 12} y={26}>
              Void Transaction
            </SvgTitle>
            <SvgText x={x + 12} y={38} fontSize={8.5} fill={ink.muted}>
              TXN-002 · ₱145.00
            </SvgText>
            <Field x={x + 12} y={55} w={w - 24} label="REASON FOR VOID" value="Wrong item entered" />
            <SvgCaption x={x + 12} y={89}>
              SELECT REASON
            </SvgCaption>
            {['Wrong item', 'Price error', 'Customer request', 'Out of stock'].map((reason, index) => {
              // Two chips to a row, with rows 20 apart for chips 16 high. Index 0 gets the accent
              // fill as the selected reason, matching the text in the field above.
              const [left, top] = [x + 12 + (index % 2) * (half + 8), 94 + Math.floor(index / 2) * 20];
              return (
                <G key={reason}>
                  <Rect
                    x={left}
                    y={top}
                    width={half}
                    height={16}
                    rx={8}
                    fill={index ? ink.bg : `${ink.accent}66`}
                    stroke={index ? ink.border : ink.accentMid}
                  />
                  <SvgText x={left + half / 2} y={top + 11} fontSize={8} textAnchor="middle" fill={ink.text}>
                    {reason}
                  </SvgText>
                </G>
              );
            })}
            <Btn danger x={x + 12} y={height - 40} w={w - 24} label="Void Transaction" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * PIN entry caught midway, with three of the four dots filled. The lit point is the middle of the
 * Confirm button, 15 below its top at height - 46.
 */
export function PosPinVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={282} lit={({ width, height }) => [width / 2, height - 31]}>
      {({ width, height }) => {
        // The pad is placed from the bottom up: four rows of 46, with 54 kept for the Confirm
        // button. At height 282 it starts at 44, just under the dots, which end at 37; a shorter
        // frame would push the keys into them.
        const top = height - 54 - 4 * 46;
        return (
          <>
            <SvgText x={width / 2} y={20} fontSize={11} fontWeight="700" textAnchor="middle" fill={ink.text}>
              Owner PIN
            </SvgText>
            {[0, 1, 2, 3].map((dot) => (
              <Circle
                key={dot}
                cx={width / 2 - 30 + dot * 20}
                cy={32}
                r={5}
                fill={dot < 3 ? ink.brand : ink.border}
              />
            ))}
            {[...'123456789*0<'].map((key, index) => {
              // Subtracting 1 from the column gives -1, 0 or 1, which centres the middle key on
              // the frame. At width 300 the keys start at 74, 128 and 182. Two steps of 54 plus a
              // key of 44 make 152, the width of the Confirm button.
              const x = width / 2 - 22 + ((index % 3) - 1) * 54;
              const y = top + Math.floor(index / 3) * 46;
              return (
                <G key={key}>
                  <Card x={x} y={y} w={44} h={36} />
                  <SvgText
                    x={x + 22}
                    y={y + 23}
                    fontSize={14}
                    fontWeight="600"
                    textAnchor="middle"
                    fill={ink.text}
                  >
                    {key}
                  </SvgText>
                </G>
              );
            })}
            <Btn primary x={width / 2 - 76} y={height - 46} w={152} h={30} label="Confirm" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * Active cart above two parked orders. The lit point is the centre of the "+ Park Order" pill:
 * width - 88 plus 38, and 8 plus 10. Parked cards are 24 high and step by 28, with their text
 * baselines 15 below each card's top.
 */
export function PosParkVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={142} lit={({ width }) => [width - 50, 18]}>
      {({ width }) => (
        <>
          <SvgCaption y={21}>ACTIVE CART</SvgCaption>
          <Rect
            x={width - 88}
            y={8}
            width={76}
            height={20}
            rx={10}
            fill={`${ink.accent}55`}
            stroke={ink.accentMid}
          />
          <SvgText x={width - 50} y={21} fontSize={9} fontWeight="600" textAnchor="middle" fill={ink.brand}>
            + Park Order
          </SvgText>
          <Card x={12} y={34} w={width - 24} h={28} />
          <Amount x={22} y={52} w={width - 44} label={`${cocoa} x 2`} value="₱170.00" />
          <SvgCaption y={78}>PARKED ORDERS</SvgCaption>
          {['Order #1 — ₱170 (Guest A)', 'Order #2 — ₱345 (Guest B)'].map((order, index) => (
            <G key={order}>
              <Card x={12} y={84 + index * 28} w={width - 24} h={24} />
              <SvgText x={22} y={99 + index * 28} fontSize={9} fill={ink.text}>
                {order}
              </SvgText>
              <SvgText
                x={width - 22}
                y={99 + index * 28}
                fontSize={9}
                fontWeight="700"
                textAnchor="end"
                fill={ink.brandMid}
              >
                Resume
              </SvgText>
            </G>
          ))}
        </>
      )}
    </MockScreen>
  );
}

/**
 * One payment divided between cash and GCash. 500 + 300 covers the ₱800 total, which is what
 * justifies the zero remainder and the green check; changing either part means changing those too.
 * The "Remaining" line is 18 narrower than the fields so that its value stops short of the check
 * mark.
 */
export function PosSplitVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={178} lit={({ width, height }) => [width / 2, height - 24]}>
      {({ width, height }) => (
        <>
          <SvgTitle>Split Payment</SvgTitle>
          <SvgText x={12} y={35} fontSize={10} fill={ink.muted}>
            Total: ₱800.00
          </SvgText>
          <Field x={12} y={52} w={width - 24} label="Cash" value="₱500.00" />
          <Field focused x={12} y={88} w={width - 24} label="GCash" value="₱300.00" />
          <Rule x={12} y={119} w={width - 24} />
          <Amount bold x={12} y={133} w={width - 42} label="Remaining" value="₱0.00" fill={ink.green} />
          <SvgCheck cx={width - 19} cy={131} color={ink.green} />
          <Btn primary x={12} y={height - 36} w={width - 24} h={24} label="Confirm Split" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * Refund of part of the checkout sale. The total of ₱225 is the sum of the ticked rows, 170 + 55,
 * and leaves the eggs out. The lit point is the middle of the Issue Refund button.
 */
export function PosRefundVisual(props: VisualProps) {
  const rows = [
    [`${cocoa} x 2`, '₱170'],
    [`${rice} x 1`, '₱55'],
    [`${eggs} x 1`, '₱120'],
  ] as const;
  return (
    <MockScreen {...props} tall={176} lit={({ width, height }) => [width / 2, height - 24]}>
      {({ width, height }) => (
        <>
          <SvgTitle>Select Items to Refund</SvgTitle>
          {rows.map(([label, value], index) => {
            const y = 30 + index * 30;
            // Ticks the first two rows. The refund total is fixed text, so moving this limit or
            // reordering the rows calls for a new total. A ticked row gets a tint of 20% opacity,
            // painted over its card but before the checkbox and text, which therefore stay at full
            // strength.
            const isTicked = index < 2;
            return (
              <G key={label}>
                <Card x={12} y={y} w={width - 24} h={25} />
                {isTicked ? (
                  <Rect
                    x={12}
                    y={y}
                    width={width - 24}
                    height={25}
                    rx={8}
                    fill={`${ink.accent}33`}
                    stroke={ink.accentMid}
                  />
                ) : null}
                <Rect
                  x={20}
                  y={y + 6}
                  width={13}
                  height={13}
                  rx={3}
                  fill={isTicked ? ink.brand : ink.surface}
                  stroke={ink.accentMid}
                />
                {isTicked ? <SvgCheck cx={26} cy={y + 13} size={6} /> : null}
                <Amount x={40} y={y + 16} w={width - 62} label={label} value={value} />
              </G>
            );
          })}
          <Amount
            bold
            x={12}
            y={132}
            w={width - 24}
            size={10}
            label="Refund total"
            value="₱225.00"
            fill={ink.amber}
          />
          <Btn primary x={12} y={height - 36} w={width - 24} h={24} label="Issue Refund" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * Sales list with a search box and coloured status pills. The table gets each row without its
 * status word, since the pills are drawn over that column afterwards; `slice` copies, so the
 * shared sales stay unchanged. The lit point is the centre of the second pill, "Void": 22 past its
 * left edge, and 100 + 7 = 107 down.
 */
export function TxListVisual(props: VisualProps) {
  // Runs parallel to `sales`, one state per row, so both need the same length and order. "Paid"
  // occurs twice, so the state could not serve as a React key.
  const states = ['Paid', 'Void', 'Paid', 'Refund'];
  // "Refund" has no entry and takes the amber fallback, as would any other state added without a
  // tone.
  const tones: Readonly<Record<string, string>> = { Paid: ink.green, Void: ink.red };
  return (
    <MockScreen {...props} tall={166} lit={({ width }) => [8 + ((width - 16) * 3) / 4 + 26, 107]}>
      {({ width }) => (
        <>
          <SvgTitle>Transactions</SvgTitle>
          <Rect x={8} y={28} width={width - 16} height={20} rx={10} fill={ink.surface} stroke={ink.border} />
          <SvgText x={20} y={41} fontSize={8} fill={ink.muted}>
            Search by name or ref...
          </SvgText>
          <Table
            x={8}
            y={56}
            w={width - 16}
            head={listHead}
            rows={sales.map((row) => row.slice(0, 3).concat(''))}
            row={(index) => ({ highlighted: index === 1 })}
          />
          {states.map((state, index) => {
            // The pills start 4 inside the last column and step by 22 from y 78. These heights are
            // set apart from the table, so they must be adjusted whenever its position or row
            // spacing changes.
            const [x, y] = [8 + ((width - 16) * 3) / 4 + 4, 78 + index * 22];
            const tone = tones[state] ?? ink.amber;
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: a drawing's rows never move
              <G key={index}>
                <Rect x={x} y={y} width={44} height={14} rx={7} fill={`${tone}22`} />
                <SvgText x={x + 22} y={y + 10} fontSize={8} fontWeight="700" textAnchor="middle" fill={tone}>
                  {state}
                </SvgText>
              </G>
            );
          })}
        </>
      )}
    </MockScreen>
  );
}
