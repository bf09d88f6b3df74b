/*
 * Draws the tutorial pictures for customers, reports, remittances, payroll, expenses, backup and
 * roles. Each component gives MockScreen the least height it needs, usually a point to light up,
 * and a function that lays out the page within the area it gets back. Upper parts have fixed
 * heights, while many closing buttons hang from the bottom edge, so extra height opens a gap
 * between them. The least height has to keep the two from meeting, and the lit point repeats the
 * arithmetic of the control it marks. All values are fixed text, but sums within a picture, and
 * some across pictures, agree with one another.
 */
import { Circle, G, Rect } from 'react-native-svg';
import {
  Action,
  Amount,
  actionLight,
  Btn,
  Card,
  Field,
  ink,
  MockScreen,
  Rule,
  SvgCaption,
  SvgCheck,
  SvgDocument,
  SvgPerson,
  SvgSpreadsheet,
  SvgText,
  SvgTitle,
  Table,
  type VisualProps,
} from './kit';

interface ChipProps {
  x: number;
  y: number;
  w: number;
  label: string;
  isChosen: boolean;
}

/**
 * Choice is shown by switching between the filled and the outlined look of the button; it does not
 * react to a press.
 */
const Chip = ({ x, y, w, label, isChosen }: ChipProps) => (
  <Btn x={x} y={y} w={w} label={label} h={18} primary={isChosen} ghost={!isChosen} />
);

/**
 * The email box ends at 154 and the button starts at height - 34, so the least height of 204
 * leaves 16 units between them. The name field starts at 62, beside the portrait, and its width of
 * width - 74 keeps the same right margin of 12 as the fields below.
 */
export function CxFormVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={204} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle>Add Customer</SvgTitle>
          <Circle cx={32} cy={50} r={20} fill={ink.border} />
          <SvgPerson cx={32} cy={50} r={18} />
          <Field focused x={62} y={42} w={width - 74} label="Full Name" value="Sample Customer" />
          <Field x={12} y={92} w={width - 24} label="Mobile Number" value="0917 555 0100" />
          <Field x={12} y={132} w={width - 24} label="Email" />
          <Action width={width} height={height} label="Save Customer" />
        </>
      )}
    </MockScreen>
  );
}

/**
 * The closing bar follows from the redeem card: 100 points buy ₱10, so 1,240 points are worth
 * ₱124. Changing one of these means changing the other. The second card ends at 112 and the bar
 * starts at height - 32, so the least height of 152 leaves 8 between them.
 */
export function CxLoyaltyVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={152} lit={({ width }) => [width / 2, 91]}>
      {({ width, height }) => (
        <>
          <SvgTitle>Loyalty Settings</SvgTitle>
          <Card highlighted x={12} y={28} w={width - 24} h={42} />
          <SvgText x={22} y={41} fontSize={8} fontWeight="700" fill={ink.muted}>
            Earn Points
          </SvgText>
          <SvgText x={22} y={55} fontSize={12} fontWeight="700" fill={ink.brand}>
            ₱10
          </SvgText>
          <SvgText x={22} y={65} fontSize={7} fill={ink.muted}>
            per peso spent = 1 point
          </SvgText>
          <SvgText
            x={width / 2}
            y={56}
            fontSize={18}
            fontWeight="700"
            textAnchor="middle"
            fill={ink.accentMid}
          >
            =
          </SvgText>
          <SvgText x={width - 24} y={56} fontSize={14} fontWeight="700" textAnchor="end" fill={ink.brand}>
            1 pt
          </SvgText>
          <Card x={12} y={78} w={width - 24} h={34} />
          <SvgText x={22} y={91} fontSize={8} fontWeight="700" fill={ink.muted}>
            Redeem Points
          </SvgText>
          <SvgText x={22} y={105} fontSize={12} fontWeight="700" fill={ink.brand}>
            100 pts
          </SvgText>
          <SvgText x={width - 24} y={104} fontSize={8.5} textAnchor="end" fill={ink.muted}>
            = ₱10 discount at checkout
          </SvgText>
          <Rect x={12} y={height - 32} width={width - 24} height={22} rx={8} fill={ink.brand} />
          <SvgText
            x={width / 2}
            y={height - 18}
            fontSize={9}
            fontWeight="600"
            textAnchor="middle"
            fill={ink.surface}
          >
            Sample Customer · 1,240 pts - ₱124 value
          </SvgText>
        </>
      )}
    </MockScreen>
  );
}

export function CxMembershipVisual(props: VisualProps) {
  // The colours need six digits, because two more are appended for the translucent band behind the
  // name.
  const plans = [
    ['Silver', '5% off', '#8A9A8E'],
    ['Gold', '10% off', '#C8A840'],
  ] as const;
  // Lights the button of the right-hand plan. At a width of 300 each card is 134 wide and the
  // second starts at 154, so its middle is 154 + 67 = 221, the same as 300 - 12 - 67. The button's
  // top is at height - 38 and it is 20 tall, which puts its middle at height - 28.
  return (
    <MockScreen
      {...props}
      tall={146}
      lit={({ width, height }) => [width - 12 - (width - 32) / 4, height - 28]}
    >
      {({ width, height }) => {
        // Two margins of 12 and a gap of 8 make the 32. The cards stretch with the area's height
        // and end 10 above its bottom.
        const [w, h] = [(width - 32) / 2, height - 40];
        return (
          <>
            <SvgTitle>Membership Plans</SvgTitle>
            {plans.map(([name, off, metal], index) => {
              // The index also sets the second plan apart: it gets a thicker border in its own
              // colour and a filled button, while the first has an outlined one.
              const x = 12 + index * (w + 8);
              return (
                <G key={name}>
                  <Rect
                    x={x}
                    y={30}
                    width={w}
                    height={h}
                    rx={8}
                    fill={ink.surface}
                    stroke={index ? metal : ink.border}
                    strokeWidth={index ? 2 : 1}
                  />
                  <Rect x={x + 1} y={31} width={w - 2} height={30} rx={7} fill={`${metal}33`} />
                  <SvgText x={x + 10} y={50} fontSize={12} fontWeight="700" fill={metal}>
                    {name}
                  </SvgText>
                  <SvgText x={x + 10} y={79} fontSize={12} fontWeight="700" fill={ink.text}>
                    {off}
                  </SvgText>
                  <SvgText x={x + 10} y={93} fontSize={7.5} fill={ink.muted}>
                    All purchases · No expiry
                  </SvgText>
                  <Btn
                    x={x + 10}
                    y={height - 38}
                    w={w - 20}
                    label="Select Plan"
                    ghost={!index}
                    fill={index ? metal : undefined}
                  />
                </G>
              );
            })}
          </>
        );
      }}
    </MockScreen>
  );
}

export function ReportsChartVisual(props: VisualProps) {
  // Shares of the tallest bar, Monday first. Exactly one is 1, and that day is drawn as the best.
  const bars = [0.5, 0.65, 0.4, 0.8, 0.7, 1, 0.6];
  // The width less 40 for the margins is cut into seven slots, each giving 6 to the gap. At 300 a
  // slot is about 37.1 and a bar 31.1.
  const barOf = (width: number) => (width - 40) / 7 - 6;
  // The light uses the index 5 of the best day directly, so it has to move if another bar becomes
  // the tallest. Its height of 62 holds for any frame, because the tallest bar starts at 52 at all
  // times.
  return (
    <MockScreen
      {...props}
      tall={170}
      lit={({ width }) => [20 + 5 * (barOf(width) + 6) + barOf(width) / 2, 62]}
    >
      {({ width, height }) => {
        // The bars take 45 percent of the area's height. At 170 the tallest is 76.5, the floor
        // lies at 128.5 and the caption at 155.5, still inside the picture.
        const most = height * 0.45;
        const floor = 52 + most;
        return (
          <>
            <SvgTitle>Daily Sales</SvgTitle>
            <SvgText x={12} y={38} fontSize={14} fontWeight="700" fill={ink.brand}>
              ₱45,280
            </SvgText>
            <SvgText x={width - 12} y={20} fontSize={9} fontWeight="600" textAnchor="end" fill={ink.green}>
              +12% vs last week
            </SvgText>
            {bars.map((share, day) => {
              // SVG counts downward, so each bar starts at the floor less its own height and grows
              // up from the shared baseline.
              const x = 20 + day * (barOf(width) + 6);
              const isBest = share === 1;
              return (
                // biome-ignore lint/suspicious/noArrayIndexKey: a week's days never move
                <G key={day}>
                  <Rect
                    x={x}
                    y={floor - share * most}
                    width={barOf(width)}
                    height={share * most}
                    rx={3}
                    fill={isBest ? ink.brand : ink.accent}
                    opacity={isBest ? 1 : 0.7}
                  />
                  <SvgText
                    x={x + barOf(width) / 2}
                    y={floor + 12}
                    fontSize={8}
                    fontWeight={isBest ? '700' : '400'}
                    textAnchor="middle"
                    fill={isBest ? ink.brand : ink.muted}
                  >
                    {'MTWTFSS'.charAt(day)}
                  </SvgText>
                </G>
              );
            })}
            <Rule x={14} y={floor} w={width - 28} />
            <SvgText x={width / 2} y={floor + 27} fontSize={8} textAnchor="middle" fill={ink.muted}>
              Mon – Sun · This week
            </SvgText>
          </>
        );
      }}
    </MockScreen>
  );
}

export function ReportsBreakdownVisual(props: VisualProps) {
  // The sums fit: 45,280 - 28,400 = 16,880, and 16,880 / 45,280 is 37.3 percent. The last number
  // in each line is the bar's length as a share of revenue, so it has to follow when a sum
  // changes. Revenue is also the total shown above the daily chart.
  const bars = [
    ['Revenue', '₱45,280', ink.green, 1],
    ['Cost of Goods', '₱28,400', ink.red, 0.63],
    ['Gross Profit', '₱16,880', ink.brand, 0.37],
    ['Gross Margin', '37.3%', ink.accentMid, 0.37],
  ] as const;
  // The light rests on the third bar, Gross Profit: it starts at 46 + 2 * 44 = 134 and is 10 tall,
  // so its middle is 139.
  return (
    <MockScreen {...props} tall={206} lit={({ width }) => [width / 2, 139]}>
      {({ width }) => (
        <>
          <SvgTitle>Profit Report</SvgTitle>
          {bars.map(([label, value, colour, share], index) => {
            const y = 46 + index * 44;
            // Leaves 76 units between the end of the track and the right margin for the sum, which
            // is set from the right.
            const track = width - 100;
            return (
              <G key={label}>
                <SvgText x={12} y={y - 5} fontSize={9} fontWeight="600" fill={ink.text}>
                  {label}
                </SvgText>
                <Rect x={12} y={y} width={track} height={10} rx={5} fill={ink.border} />
                <Rect x={12} y={y} width={track * share} height={10} rx={5} fill={colour} opacity={0.75} />
                <SvgText
                  x={width - 12}
                  y={y + 9}
                  fontSize={10}
                  fontWeight="700"
                  textAnchor="end"
                  fill={colour}
                >
                  {value}
                </SvgText>
              </G>
            );
          })}
        </>
      )}
    </MockScreen>
  );
}

/**
 * The light falls on the PDF card: a quarter of the inner width from its left edge, and 138
 * because the card runs from 118 to 158. At the least height of 214 the download button starts at
 * 164, just 6 below the cards.
 */
export function ReportsExportVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={214} lit={({ width }) => [12 + (width - 32) / 4, 138]}>
      {({ width, height }) => {
        // Each icon is centred 16 left of its card's middle and the word starts 2 right of it, so
        // the pair sits about centred. The second card's middle is 20 + half * 1.5.
        const half = (width - 32) / 2;
        return (
          <>
            <SvgTitle>Export Report</SvgTitle>
            <Field x={12} y={38} w={width - 24} label="Date Range" value="Jun 1 – Jun 25, 2026 v" />
            <Field x={12} y={76} w={width - 24} label="Report Type" value="Profit and Loss v" />
            <SvgCaption y={112}>FORMAT</SvgCaption>
            <Card x={12} y={118} w={half} h={40} fill={ink.brand} />
            <SvgDocument cx={12 + half / 2 - 16} cy={138} />
            <SvgText x={12 + half / 2 + 2} y={142} fontSize={11} fontWeight="700" fill={ink.surface}>
              PDF
            </SvgText>
            <Card x={20 + half} y={118} w={half} h={40} />
            <SvgSpreadsheet cx={20 + half * 1.5 - 16} cy={138} />
            <SvgText x={20 + half * 1.5 + 2} y={142} fontSize={11} fontWeight="600" fill={ink.text}>
              CSV
            </SvgText>
            <Btn primary x={12} y={height - 50} w={width - 24} h={24} label="Download Report" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The difference is the counted cash less the expected: 12,350 - 12,400 = -50. The first cashier
 * in the approval picture shows the same two values, so they should change together. The note
 * field ends at 180 and the button starts at 194 when the height is 228.
 */
export function RemitFormVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={228} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle>End-of-Day Remittance</SvgTitle>
          <Card x={12} y={28} w={width - 24} h={36} />
          <SvgText x={20} y={41} fontSize={8} fontWeight="600" fill={ink.muted}>
            Expected Cash
          </SvgText>
          <SvgText x={20} y={56} fontSize={12} fontWeight="700" fill={ink.brand}>
            ₱12,400.00
          </SvgText>
          <SvgText x={width - 20} y={55} fontSize={8} textAnchor="end" fill={ink.muted}>
            From sales · Jun 25
          </SvgText>
          <Field focused x={12} y={82} w={width - 24} label="Actual Cash in Drawer" value="₱12,350.00" />
          <Card x={12} y={112} w={width - 24} h={28} />
          <Amount
            bold
            x={20}
            y={130}
            w={width - 40}
            size={10}
            label="Difference"
            value="-₱50.00"
            fill={ink.red}
          />
          <Field x={12} y={158} w={width - 24} label="Note (optional)" />
          <Action width={width} height={height} label="Submit Remittance" />
        </>
      )}
    </MockScreen>
  );
}

export function RemitApproveVisual(props: VisualProps) {
  // The last entry colours the difference: amber where cash is short, green where it matches. It
  // is chosen by hand, not worked out from the sum.
  const turnedIn = [
    ['Cashier A', '6:02 PM', '₱12,350', '-₱50', ink.amber],
    ['Cashier B', '6:15 PM', '₱8,200', '₱0', ink.green],
  ] as const;
  // Marks the first Approve button: the first card starts at 30, its buttons 36 lower, and half of
  // their height of 20 brings it to 76.
  return (
    <MockScreen {...props} tall={164} lit={({ width }) => [20 + (width - 48) / 4, 76]}>
      {({ width }) => {
        // The 48 is two margins of 20, inside the card, and the gap of 8 between the buttons.
        const half = (width - 48) / 2;
        return (
          <>
            <SvgTitle>Pending Remittances</SvgTitle>
            {turnedIn.map(([who, when, sum, difference, tone], index) => {
              // Cards are 60 tall with 6 between them, so the second spans 96 to 156. It gets no
              // highlight and its buttons are at half opacity, which keeps the eye on the first.
              const y = 30 + index * 66;
              return (
                <G key={who}>
                  <Card x={12} y={y} w={width - 24} h={60} highlighted={index === 0} />
                  <SvgText x={20} y={y + 14} fontSize={10} fontWeight="700" fill={ink.text}>
                    {who}
                  </SvgText>
                  <SvgText x={20} y={y + 26} fontSize={8} fill={ink.muted}>
                    {when}
                  </SvgText>
                  <SvgText
                    x={width - 20}
                    y={y + 14}
                    fontSize={10}
                    fontWeight="700"
                    textAnchor="end"
                    fill={ink.brand}
                  >
                    {sum}
                  </SvgText>
                  <SvgText
                    x={width - 20}
                    y={y + 26}
                    fontSize={9}
                    fontWeight="600"
                    textAnchor="end"
                    fill={tone}
                  >
                    {difference}
                  </SvgText>
                  <Btn
                    x={20}
                    y={y + 36}
                    w={half}
                    label="Approve"
                    fill={ink.green}
                    opacity={index ? 0.5 : 1}
                  />
                  <Btn
                    x={28 + half}
                    y={y + 36}
                    w={half}
                    label="Flag"
                    fill={ink.amber}
                    opacity={index ? 0.5 : 1}
                  />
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
 * The rate chips have fixed widths: the last starts at 12 + 2 * 82 = 176 and ends at 252 whatever
 * the area's width. The chosen chip and the field below belong together, since Daily goes with a
 * daily rate.
 */
export function PayrollFormVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={240} lit={actionLight}>
      {({ width, height }) => {
        const half = (width - 32) / 2;
        return (
          <>
            <SvgTitle>Add Employee</SvgTitle>
            <Field focused x={12} y={40} w={width - 24} label="Full Name" value="Sample Employee" />
            <Field x={12} y={80} w={half} label="Position" value="Cashier" />
            <Field x={20 + half} y={80} w={half} label="Korvel Role" value="Cashier v" />
            <SvgCaption y={118}>PAY RATE</SvgCaption>
            {['Daily', 'Hourly', 'Monthly'].map((rate, index) => (
              <Chip key={rate} x={12 + index * 82} y={124} w={76} label={rate} isChosen={index === 0} />
            ))}
            <Field x={12} y={162} w={width - 24} label="Daily Rate" value="₱600.00" />
            <Action width={width} height={height} label="Save Employee" />
          </>
        );
      }}
    </MockScreen>
  );
}

export function PayrollRunVisual(props: VisualProps) {
  // Gross is days times rate, as in 24 * 550 = 13,200, and the total below adds the three gross
  // sums: 15,600 + 13,200 + 15,080 = 43,880. Deductions are not taken off it. The first deduction
  // is the payslip's three, 727.50, rounded up.
  const rows = [
    ['Employee A', '26', '₱600', '₱15,600', '₱728'],
    ['Employee B', '24', '₱550', '₱13,200', '₱616'],
    ['Employee C', '26', '₱580', '₱15,080', '₱705'],
  ];
  // Header and three rows take 18 + 3 * 22 = 84, so the table ends at 114. The total's baseline is
  // at 130 and the button's top at 140 at this height; a fourth row would need about 22 more.
  return (
    <MockScreen {...props} tall={174} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle>Payroll Run</SvgTitle>
          <SvgText x={width - 12} y={20} fontSize={9} textAnchor="end" fill={ink.muted}>
            Jun 1–15, 2026
          </SvgText>
          <Table
            x={8}
            y={30}
            w={width - 16}
            head={['Employee', 'Days', 'Rate', 'Gross', 'Deduct']}
            rows={rows}
          />
          <Amount
            bold
            x={12}
            y={height - 44}
            w={width - 24}
            size={10}
            label="Total Payroll"
            value="₱43,880"
            fill={ink.brand}
          />
          <Action width={width} height={height} label="Generate Payslips" />
        </>
      )}
    </MockScreen>
  );
}

export function PayrollSlipVisual(props: VisualProps) {
  // Adds up to the net pay below: 15,600 + 800 - 450 - 187.50 - 90 = 15,672.50. A leading plain
  // hyphen is what turns a sum red, so another kind of dash would leave it dark.
  const lines = [
    ['Basic Pay', '₱15,600'],
    ['Overtime', '₱800'],
    ['SSS', '-₱450'],
    ['PhilHealth', '-₱187.50'],
    ['Pag-IBIG', '-₱90'],
  ] as const;
  // Nothing is lit, so there are no rings, and a low frame shows the top of the slip.
  return (
    <MockScreen {...props} tall={196}>
      {({ width, height }) => {
        // The slip takes 85 percent of the width, centred, and the text stands 12 inside it. At
        // 300 the card runs from 22.5 to 277.5 and the text from 34.5 to 265.5.
        const [x, w] = [width * 0.075 + 12, width * 0.85 - 24];
        // Lines start at 62 and step by 14, so the fifth lies at 118, just above the rule at 125.
        // A sixth would cross it unless the rule, the net pay and the least height move too.
        return (
          <>
            <Card x={x - 12} y={8} w={w + 24} h={height - 16} />
            <SvgText x={x} y={26} fontSize={11} fontWeight="700" fill={ink.brand}>
              PAYSLIP
            </SvgText>
            <SvgText x={x + w} y={26} fontSize={8.5} textAnchor="end" fill={ink.muted}>
              Jun 1–15, 2026
            </SvgText>
            <SvgText x={x} y={41} fontSize={10} fontWeight="600" fill={ink.text}>
              Employee A
            </SvgText>
            <SvgText x={x + w} y={41} fontSize={8.5} textAnchor="end" fill={ink.muted}>
              Cashier · 26 days
            </SvgText>
            <Rule x={x} y={48} w={w} />
            {lines.map(([label, value], index) => (
              <Amount
                key={label}
                x={x}
                y={62 + index * 14}
                w={w}
                label={label}
                value={value}
                fill={value.startsWith('-') ? ink.red : ink.text}
              />
            ))}
            <Rule x={x} y={125} w={w} />
            <Amount bold x={x} y={140} w={w} size={11} label="Net Pay" value="₱15,672.50" fill={ink.brand} />
            <Btn primary x={x} y={height - 38} w={w} label="Print Payslip" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The chips fill two columns row by row: the remainder of the index by 2 gives the column, the
 * whole part the row. Rent, at index 2, so starts the second row at 39 + 22 = 61. That row ends at
 * 79, clear of the field labels drawn at 95.
 */
export function ExpenseFormVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={204} lit={actionLight}>
      {({ width, height }) => {
        // Shared by chips and fields, so both pairs line up in the same two columns with a gap of
        // 8.
        const half = (width - 32) / 2;
        return (
          <>
            <SvgTitle>Add Expense</SvgTitle>
            <SvgCaption y={34}>CATEGORY</SvgCaption>
            {['Utilities', 'Supplies', 'Rent', 'Other'].map((name, index) => (
              <Chip
                key={name}
                x={12 + (index % 2) * (half + 8)}
                y={39 + Math.floor(index / 2) * 22}
                w={half}
                label={name}
                isChosen={index === 0}
              />
            ))}
            <Field focused x={12} y={98} w={half} label="Amount" value="₱2,400.00" />
            <Field x={20 + half} y={98} w={half} label="Date" value="Jun 25, 2026 v" />
            <Field x={12} y={136} w={width - 24} label="Note" value="Electric bill" />
            <Action width={width} height={height} label="Save Expense" />
          </>
        );
      }}
    </MockScreen>
  );
}

/**
 * The badge behind the service's name is two translucent shapes, 88 and 82 wide, both centred on
 * width - 56 like the text. Moving the badge means moving all three.
 */
export function BackupSetupVisual(props: VisualProps) {
  const steps = ['Connect Google Account', 'Choose backup folder', 'Set daily auto-backup'];
  return (
    <MockScreen {...props} tall={172} lit={actionLight}>
      {({ width, height }) => (
        <>
          <SvgTitle y={24}>Backup Setup</SvgTitle>
          <Rect x={width - 100} y={9} width={88} height={22} rx={11} fill={ink.accentMid} opacity={0.25} />
          <Rect x={width - 97} y={12} width={82} height={16} rx={8} fill={ink.accentMid} opacity={0.5} />
          <SvgText x={width - 56} y={23} fontSize={8.5} fontWeight="700" textAnchor="middle" fill={ink.brand}>
            Google Drive
          </SvgText>
          <Rule x={12} y={39} w={width - 24} />
          {steps.map((step, index) => {
            // The first two steps are drawn as finished and the third as still open; this goes by
            // position, so reordering the steps changes which look done.
            const isDone = index < 2;
            // Each card is 24 tall with 4 between, so the third ends at 126, and the button starts
            // at 138 at the least height.
            const y = 46 + index * 28;
            // The tick is placed half a unit left of the circle's middle and one below it, which
            // makes up for its lopsided shape.
            return (
              <G key={step}>
                <Card x={12} y={y} w={width - 24} h={24} fill={isDone ? `${ink.accent}33` : ink.surface} />
                <Circle
                  cx={26}
                  cy={y + 12}
                  r={7}
                  fill={isDone ? ink.brand : ink.surface}
                  stroke={ink.accentMid}
                />
                {isDone ? <SvgCheck cx={25.5} cy={y + 13} size={6} /> : null}
                <SvgText
                  x={40}
                  y={y + 15.5}
                  fontSize={9}
                  fontWeight="600"
                  fill={isDone ? ink.text : ink.muted}
                >
                  {step}
                </SvgText>
              </G>
            );
          })}
          <Action width={width} height={height} label="Back Up Now" />
        </>
      )}
    </MockScreen>
  );
}

export function RolesGridVisual(props: VisualProps) {
  // As six-digit colours they can take the two digits that make the band behind the figure
  // translucent. The same colour draws the figure, at half strength, and the name.
  const roles = [
    ['Owner', 'Full access', ink.brand],
    ['Br. Manager', 'Branch-level', ink.brandMid],
    ['Cashier', 'POS & sales', ink.accentMid],
    ['Inv. Staff', 'Stock only', '#5A7A6E'],
  ] as const;
  // Rests close to the middle of the Owner card, which spans 32 to 94 and so has its centre at 63.
  return (
    <MockScreen {...props} tall={194} lit={({ width }) => [width / 4 + 6, 63]}>
      {({ width, height }) => {
        const w = (width - 32) / 2;
        return (
          <>
            <SvgTitle>Staff Roles</SvgTitle>
            {roles.map(([name, may, colour], index) => {
              // Even places go left and odd ones right, and every second one starts a new row 68
              // lower. Index 3 is thus the right card of the second row, from 100 to 162, which
              // leaves room for the caption at 174 when the height is 194.
              const [x, y] = [12 + (index % 2) * (w + 8), 32 + Math.floor(index / 2) * 68];
              return (
                <G key={name}>
                  <Card x={x} y={y} w={w} h={62} />
                  <Rect x={x + 1} y={y + 1} width={w - 2} height={26} rx={7} fill={`${colour}22`} />
                  <SvgPerson cx={x + w / 2} cy={y + 14} r={14} color={colour} />
                  <SvgText
                    x={x + w / 2}
                    y={y + 41}
                    fontSize={10}
                    fontWeight="700"
                    textAnchor="middle"
                    fill={colour}
                  >
                    {name}
                  </SvgText>
                  <SvgText x={x + w / 2} y={y + 53} fontSize={8} textAnchor="middle" fill={ink.muted}>
                    {may}
                  </SvgText>
                </G>
              );
            })}
            <SvgText x={width / 2} y={height - 20} fontSize={8} textAnchor="middle" fill={ink.muted}>
              Each role controls screen access
            </SvgText>
          </>
        );
      }}
    </MockScreen>
  );
}
