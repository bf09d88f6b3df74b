/*
 * Draws small mock pages of stock and purchasing work as SVG, for lessons to show in place of real
 * screens. Each component hands MockScreen its props, a height and a lit point, and most get back
 * the width and height from which they work out their coordinates. The caller's props are spread
 * first, so tall and lit set here win over the caller's. Nothing is live: the rows and amounts are
 * fixed text, and sums such as a new quantity or a total are typed in by hand. The pictures tell
 * one story with the same goods, so a number changed in one has to be changed in the others that
 * show it.
 */
import { G, Line, Rect } from 'react-native-svg';
import {
  Action,
  Amount,
  actionLight,
  Btn,
  Card,
  Field,
  ink,
  MockScreen,
  SvgCamera,
  SvgCheck,
  SvgText,
  SvgTitle,
  Table,
  type VisualProps,
} from './kit';

/**
 * These names are shared so that the goods read the same in each picture. Cocoa has 48 pcs at ₱85
 * in the list, the form, the adjustment, the barcode result and the count wherever those figures
 * appear.
 */
const cocoa = 'Cocoa Mix 400g';
const rice = 'Rice 1kg';
const eggs = 'Egg 10pcs';

/**
 * The lit point follows the button by hand: it starts at width - 96 and is 84 wide, so its middle
 * is width - 96 + 42 = width - 54. Move the button and the light must move with it.
 */
export function InvListVisual(props: VisualProps) {
  // Cells stand in the order of the table's head: product, quantity, price, unit. Quantities 48,
  // 120 and 30 come back in the System column of StockCountVisual.
  const rows = [
    [cocoa, '48', '₱85', 'pcs'],
    [rice, '120', '₱55', 'kg'],
    [eggs, '30', '₱120', 'tray'],
    ['Soap Bar', '60', '₱28', 'pcs'],
  ];
  return (
    <MockScreen {...props} tall={146} lit={({ width }) => [width - 54, 18]}>
      {({ width }) => (
        <>
          <SvgTitle y={22}>Inventory</SvgTitle>
          <Btn primary x={width - 96} y={8} w={84} label="+ Add Product" />
          <Table x={8} y={34} w={width - 16} head={['Product', 'Qty', 'Price', 'Unit']} rows={rows} />
        </>
      )}
    </MockScreen>
  );
}

/**
 * The photo box ends at 12 + 62 = 74, and the name field starts at 84 and is width - 96 wide, so
 * it ends at width - 12 like the fields below it. The camera and its caption are centred on 43,
 * the middle of the box: 12 + 31.
 */
export function InvFormVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={206} lit={actionLight}>
      {({ width, height }) => {
        // Two fields share the row: 12 at each side and a gap of 8 between them make the 32. At
        // width 300 half is 134, so the first runs from 12 to 146 and the second from 20 + 134 =
        // 154 to 288.
        const half = (width - 32) / 2;
        return (
          <>
            <SvgTitle>Add Product</SvgTitle>
            <Rect
              x={12}
              y={28}
              width={62}
              height={48}
              rx={8}
              fill={ink.surface}
              stroke={ink.accentMid}
              strokeDasharray="3 3"
            />
            <SvgCamera cx={43} cy={47} w={26} h={20} />
            <SvgText x={43} y={71} fontSize={8} textAnchor="middle" fill={ink.muted}>
              Add photo
            </SvgText>
            <Field focused x={84} y={46} w={width - 96} label="Product Name" value={cocoa} />
            <Field x={12} y={94} w={half} label="Selling Price" value="₱85.00" />
            <Field x={20 + half} y={94} w={half} label="Unit" value="pcs v" />
            <Field x={12} y={134} w={width - 24} label="Category" value="Beverages v" />
            <Action width={width} height={height} label="Save Product" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The quantities have to agree: 48 now and 12 added give the 60 in the green line. That line hangs
 * on the height, like the button under it, while the fields are placed from the top.
 */
export function InvAdjustVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={202} lit={actionLight}>
      {({ width, height }) => {
        // The switch is one rounded box with the chosen half laid over it as a button. At width
        // 300 half is 138: the button covers 12 to 150, and "- Subtract" is centred at 12 + 138 *
        // 1.5 = 219, the middle of 150 to 288.
        const half = (width - 24) / 2;
        return (
          <>
            <SvgTitle>Adjust Stock</SvgTitle>
            <SvgText x={12} y={34} fontSize={9} fill={ink.muted}>
              {`${cocoa} · Current: 48 pcs`}
            </SvgText>
            <Rect
              x={12}
              y={42}
              width={width - 24}
              height={22}
              rx={11}
              fill={ink.surface}
              stroke={ink.border}
            />
            <Btn primary x={12} y={42} w={half} h={22} label="+ Add" />
            <SvgText
              x={12 + half * 1.5}
              y={57}
              fontSize={9}
              fontWeight="600"
              textAnchor="middle"
              fill={ink.muted}
            >
              - Subtract
            </SvgText>
            <Field focused x={12} y={82} w={width - 24} label="Quantity" value="12" />
            <Field x={12} y={120} w={width - 24} label="Reason" value="Received from supplier v" />
            <SvgText x={12} y={height - 44} fontSize={9} fontWeight="600" fill={ink.green}>
              New quantity will be 60 pcs
            </SvgText>
            <Action width={width} height={height} label="Save Adjustment" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The lit point is the scan line. The line lies at top + h * 0.4, with top 12 and h half the
 * height, which is the 12 + height * 0.2 given to lit. A change to either the frame or the line
 * must be made in both places.
 */
export function InvBarcodeVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={164} lit={({ width, height }) => [width / 2, 12 + height * 0.2]}>
      {({ width, height }) => {
        // The frame takes 70% of the width and half the height, which leaves the lower part for
        // the result card.
        const [w, h] = [width * 0.7, height * 0.5];
        // The frame is centred across but starts at a fixed 12 from the top. At width 300, w is
        // 210, left 45 and right 255.
        const [left, right, top, bottom] = [(width - w) / 2, (width + w) / 2, 12, 12 + h];
        // The last two numbers are directions, 1 or -1, that turn both strokes of a corner into
        // the frame. At the right top, -1 and 1 draw 16 to the left and 16 down.
        const corners = [
          [left, top, 1, 1],
          [right, top, -1, 1],
          [left, bottom, 1, -1],
          [right, bottom, -1, -1],
        ] as const;
        // 18 bars have 17 gaps between them, and 20 is kept free at each side. With w 210 the gap
        // is 10, so the bars start at 20, 30 and so on up to 190 from the frame's left edge.
        // Change the count of bars and the 17 must follow.
        const gap = (w - 40) / 17;
        // Order is depth here: the dark sheet comes first, then the frame, bars and scan line, and
        // the result card last, so that it lies over the dark. Bars 0, 3, 6 and so on are 3 wide
        // and the rest 1.5, which makes them look like a barcode.
        return (
          <>
            <Rect width={width} height={height} fill={ink.text} opacity={0.85} />
            <Rect x={left} y={top} width={w} height={h} fill="none" stroke={ink.accent} opacity={0.6} />
            {corners.map(([x, y, across, down]) => (
              <G key={`${x} ${y}`} stroke={ink.accent} strokeWidth={4} strokeLinecap="round">
                <Line x1={x} x2={x + 16 * across} y1={y} y2={y} />
                <Line x1={x} x2={x} y1={y} y2={y + 16 * down} />
              </G>
            ))}
            {Array.from({ length: 18 }, (_, bar) => (
              <Rect
                // biome-ignore lint/suspicious/noArrayIndexKey: a drawing's bars never move
                key={bar}
                x={left + 20 + bar * gap}
                y={top + 14}
                width={bar % 3 ? 1.5 : 3}
                height={h - 28}
                fill={ink.surface}
                opacity={0.8}
              />
            ))}
            <Line
              x1={left + 8}
              x2={right - 8}
              y1={top + h * 0.4}
              y2={top + h * 0.4}
              stroke={ink.accentMid}
              strokeWidth={2}
            />
            <Card x={12} y={height - 46} w={width - 24} h={36} />
            <SvgText x={22} y={height - 31} fontSize={10} fontWeight="700" fill={ink.text}>
              {cocoa}
            </SvgText>
            <SvgText x={22} y={height - 18} fontSize={8.5} fill={ink.muted}>
              Qty: 48 pcs · ₱85.00
            </SvgText>
            <SvgText
              x={width - 38}
              y={height - 24}
              fontSize={9}
              fontWeight="700"
              textAnchor="end"
              fill={ink.green}
            >
              Found
            </SvgText>
            <SvgCheck cx={width - 27} cy={height - 27} color={ink.green} />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The lit point is the middle of the submit button: it starts at height - 30 and is 22 high, so
 * height - 30 + 11 = height - 19.
 */
export function StockCountVisual(props: VisualProps) {
  // Diff is Actual minus System: 44 - 48 = -4 and 30 - 30 = 0. Rice isn't counted yet, so both its
  // cells are empty and only one variance is reported below.
  const rows = [
    [cocoa, '48', '44', '-4'],
    [rice, '120', '', ''],
    [eggs, '30', '30', '0'],
  ];
  // The row styles go by position in rows, and the keys of inks are column numbers, 3 being Diff.
  // Reordering the rows moves the colours to the wrong goods. The loose Rect is the input box for
  // Rice: 43 below the table's top puts it on the second row, and half the table's width plus 2
  // puts it at the third of four equal columns.
  return (
    <MockScreen {...props} tall={168} lit={({ width, height }) => [width / 2, height - 19]}>
      {({ width, height }) => (
        <>
          <SvgTitle>Stock Count</SvgTitle>
          <Table
            x={8}
            y={30}
            w={width - 16}
            head={['Product', 'System', 'Actual', 'Diff']}
            rows={rows}
            row={(index) =>
              [{ fill: '#FFECEC', inks: { 3: ink.red } }, {}, { inks: { 3: ink.green } }][index] ?? {}
            }
          />
          <Rect
            x={10 + (width - 16) / 2}
            y={73}
            width={36}
            height={16}
            rx={4}
            fill={ink.surface}
            stroke={ink.accentMid}
          />
          <SvgText x={12} y={height - 40} fontSize={9} fontWeight="600" fill={ink.red}>
            1 variance found
          </SvgText>
          <Btn primary x={12} y={height - 30} w={width - 24} h={22} label="Submit Stock Count" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * The total is the sum of the rows: 24 * 75 = 1,800 and 50 * 45 = 2,250 make ₱4,050.00. Whoever
 * changes a quantity or a cost has to work it out again.
 */
export function PoFormVisual(props: VisualProps) {
  // The last row isn't goods but the link to add some. It is coloured by its index 2, so it must
  // stay third.
  const rows = [
    [cocoa, '24', '₱75'],
    [rice, '50', '₱45'],
    ['+ Add Item', '', ''],
  ];
  return (
    <MockScreen {...props} tall={210} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle>New Purchase Order</SvgTitle>
          <Field x={12} y={38} w={width - 24} label="Supplier" value="Sample Supplier v" />
          <Table
            x={12}
            y={68}
            w={width - 24}
            head={['Product', 'Qty', 'Unit Cost']}
            rows={rows}
            row={(index) => (index === 2 ? { inks: { 0: ink.accentMid } } : {})}
          />
          <Amount
            bold
            x={12}
            y={height - 44}
            w={width - 24}
            size={10}
            label="Total"
            value="₱4,050.00"
            fill={ink.brand}
          />
          <Action width={width} height={height} label="Submit PO" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * The two boxes drawn over the table mark the Received cells as inputs. They start two thirds of
 * the table's width in, plus 2, which fits the third of three equal columns, and stand 22 apart,
 * one to a row. The first has the stronger border, as if it were being filled in.
 */
export function PoReceiveVisual(props: VisualProps) {
  // Rice arrives 50 - 48 = 2 short, which is what the note under the table says.
  const rows = [
    [cocoa, '24', '24'],
    [rice, '50', '48'],
  ];
  // Index 0 is falsy, so the first row gets the tint and the others the red number. The "22" put
  // behind the accent colour is its opacity in hex, about 13%, which works only while that colour
  // is written with six hex digits.
  return (
    <MockScreen {...props} tall={166} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle>Receive Items</SvgTitle>
          <SvgText x={12} y={34} fontSize={9} fill={ink.muted}>
            PO-0042 · Sample Supplier
          </SvgText>
          <Table
            x={12}
            y={44}
            w={width - 24}
            head={['Product', 'Ordered', 'Received']}
            rows={rows}
            row={(index) =>
              index ? { inks: { 2: ink.red } } : { fill: `${ink.accent}22`, inks: { 2: ink.brand } }
            }
          />
          {[65, 87].map((y, index) => (
            <Rect
              key={y}
              x={14 + ((width - 24) * 2) / 3}
              y={y}
              width={30}
              height={16}
              rx={4}
              fill="none"
              stroke={index ? ink.border : ink.accentMid}
            />
          ))}
          <SvgText x={12} y={height - 44} fontSize={9} fontWeight="600" fill={ink.amber}>
            Note: Rice short by 2 units
          </SvgText>
          <Action width={width} height={height} label="Mark as Received" />
        </>
      )}
    </MockScreen>
  );
}
