import Svg, {
  Circle,
  Defs,
  Ellipse,
  G,
  Line,
  LinearGradient,
  Path,
  Rect,
  Stop,
  Text,
} from 'react-native-svg';

// The scene of the transit animation, drawn piece by piece; only their containers move.

export type TransitMode = 'send' | 'receive';

const signSize = (name: string) => (name.length > 20 ? 6 : name.length > 14 ? 7 : 8);

const Tree = ({ x }: { x: number }) => (
  <G>
    <Rect x={x - 2} y={104} width={4} height={24} fill="#8B5E3C" />
    <Circle cx={x} cy={98} r={14} fill="#4E9F6B" />
    <Circle cx={x + 9} cy={106} r={9} fill="#5FB27C" />
  </G>
);

const Bushes = ({ x }: { x: number }) => (
  <G>
    <Ellipse cx={x} cy={128} rx={12} ry={7} fill="#5FB27C" />
    <Ellipse cx={x + 13} cy={129} rx={9} ry={5} fill="#4E9F6B" />
  </G>
);

const Lamp = ({ x }: { x: number }) => (
  <G>
    <Rect x={x} y={72} width={2} height={58} fill="#5B6470" />
    <Path d={`M${x - 5} 72h12l-3 -6h-6z`} fill="#F8D66D" />
  </G>
);

const Warehouse = ({ name }: { name: string }) => (
  <G>
    <Rect x={8} y={56} width={108} height={74} rx={3} fill="#334155" />
    <Rect x={8} y={56} width={108} height={18} rx={3} fill="#1E293B" />
    <Text x={62} y={68} fontSize={signSize(name)} fontWeight="700" textAnchor="middle" fill="#F1F5F9">
      {name}
    </Text>
    <Rect x={28} y={84} width={68} height={46} fill="#94A3B8" />
    {[92, 100, 108, 116, 124].map((y) => (
      <Line key={y} x1={28} x2={96} y1={y} y2={y} stroke="#64748B" strokeWidth={1} />
    ))}
  </G>
);

const Store = ({ name }: { name: string }) => (
  <G>
    <Rect x={216} y={52} width={116} height={78} rx={3} fill="#FBF3DF" />
    <Rect x={216} y={52} width={116} height={18} rx={3} fill="#1E3A5F" />
    <Text x={274} y={64} fontSize={signSize(name)} fontWeight="700" textAnchor="middle" fill="#FFFFFF">
      {name}
    </Text>
    {[216, 230.5, 245, 259.5, 274, 288.5, 303, 317.5].map((x, index) => (
      <Path key={x} d={`M${x} 70h14.5v9a7.25 5 0 0 1 -14.5 0z`} fill={index % 2 ? '#FFFFFF' : '#F2B705'} />
    ))}
    <Rect x={226} y={88} width={96} height={36} fill="#D6ECF5" stroke="#A8C6D2" />
  </G>
);

export function DeliveryBackdropSvg({
  mode,
  sourceBranchName,
  targetBranchName,
}: {
  mode: TransitMode;
  sourceBranchName: string;
  targetBranchName: string;
}) {
  const [sunX, lampX] = mode === 'send' ? [292, 320] : [44, 22];
  return (
    <Svg width="100%" height="100%" viewBox="0 0 340 176" preserveAspectRatio="none">
      <Defs>
        <LinearGradient id="sky" x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0" stopColor="#9BD3F2" />
          <Stop offset="1" stopColor="#FDF0D5" />
        </LinearGradient>
      </Defs>
      <Rect width={340} height={176} fill="url(#sky)" />
      <Circle cx={sunX} cy={34} r={22} fill="#FFF6CF" opacity={0.55} />
      <Circle cx={sunX} cy={34} r={12} fill="#FFE9A0" />
      <Tree x={mode === 'send' ? 178 : 158} />
      <Bushes x={mode === 'send' ? 206 : 122} />
      <Lamp x={lampX} />
      {mode === 'send' ? (
        <Warehouse name={(sourceBranchName || 'Sending branch').toUpperCase()} />
      ) : (
        <Store name={(targetBranchName || 'Receiving branch').toUpperCase()} />
      )}
      <Rect y={130} width={340} height={46} fill="#56606E" />
      <Line x1={0} x2={340} y1={131} y2={131} stroke="#DDE3E8" strokeWidth={3} />
      {[10, 68, 126, 184, 242, 300].map((x) => (
        <Rect key={x} x={x} y={153} width={30} height={3} fill="#F5C542" />
      ))}
    </Svg>
  );
}

export const CloudsSvg = () => (
  <Svg width={390} height={84}>
    {[
      [50, 26, 0.8],
      [180, 40, 0.6],
      [310, 22, 0.7],
    ].map(([x = 0, y = 0, opacity]) => (
      <G key={x} opacity={opacity} fill="#FFFFFF">
        <Ellipse cx={x} cy={y} rx={24} ry={9} />
        <Circle cx={x - 8} cy={y - 6} r={9} />
        <Circle cx={x + 7} cy={y - 8} r={11} />
      </G>
    ))}
  </Svg>
);

const goods = ['#3B82F6', '#F97316', '#8B5CF6', '#14B8A6', '#EF4444', '#EAB308'];

export const InventoryShelfSvg = () => (
  <Svg width={104} height={112} viewBox="0 0 116 128">
    <Rect x={4} y={4} width={108} height={120} rx={4} fill="none" stroke="#2E7D55" strokeWidth={6} />
    {goods.map((color, index) => {
      const [x, y] = [14 + (index % 3) * 31, index < 3 ? 24 : 74];
      return (
        <G key={color}>
          <Rect x={x} y={y} width={26} height={30} rx={3} fill={color} />
          <Rect x={x + 4} y={y + 32} width={18} height={9} rx={2} fill="#FFFFFF" />
          <Text x={x + 13} y={y + 39} fontSize={7} textAnchor="middle" fill="#334155">
            ₱
          </Text>
        </G>
      );
    })}
    <Line x1={4} x2={112} y1={67} y2={67} stroke="#2E7D55" strokeWidth={4} />
  </Svg>
);

export const StoreGlassSvg = () => (
  <Svg width={124} height={90}>
    <Rect width={124} height={90} rx={3} fill="#D8F1FA" opacity={0.28} />
    <Path d="M20 90L56 0H72L36 90Z" fill="#FFFFFF" opacity={0.4} />
    <Path d="M58 90L94 0H100L64 90Z" fill="#FFFFFF" opacity={0.3} />
  </Svg>
);

const Wheel = ({ x, y, r }: { x: number; y: number; r: number }) => (
  <G>
    <Circle cx={x} cy={y} r={r} fill="#1F2937" />
    <Circle cx={x} cy={y} r={r * 0.45} fill="#CBD5E1" />
  </G>
);

export const TruckSvg = () => (
  <Svg width={112} height={64}>
    <Rect x={2} y={6} width={70} height={44} rx={4} fill="#F5B82E" />
    <Rect x={10} y={14} width={50} height={32} rx={2} fill="#3F4654" />
    <Path d="M74 18h20l14 16v16H74z" fill="#2563EB" />
    <Path d="M80 23h12l8 11H80z" fill="#CDE7FF" />
    <Rect x={104} y={38} width={5} height={6} rx={1} fill="#FFF3B0" />
    <Wheel x={24} y={53} r={9} />
    <Wheel x={88} y={53} r={9} />
  </Svg>
);

export const CargoBoxSvg = () => (
  <Svg width={34} height={27}>
    <Rect width={34} height={27} rx={2} fill="#C98F55" />
    <Rect x={14} width={6} height={27} fill="#E7C08F" />
  </Svg>
);

export const HeadlightBeamSvg = () => (
  <Svg width={88} height={38}>
    <Defs>
      <LinearGradient id="beam" x1="0" y1="0" x2="1" y2="0">
        <Stop offset="0" stopColor="#FFF1A8" stopOpacity={0.85} />
        <Stop offset="1" stopColor="#FFF1A8" stopOpacity={0} />
      </LinearGradient>
    </Defs>
    <Path d="M0 16L88 0V38L0 22Z" fill="url(#beam)" />
  </Svg>
);

export const SmokePuffsSvg = () => (
  <Svg width={42} height={30}>
    <Circle cx={33} cy={20} r={7} fill="#9AA3AE" />
    <Circle cx={19} cy={15} r={9} fill="#B4BCC5" />
    <Circle cx={7} cy={9} r={6} fill="#CDD3DA" />
  </Svg>
);

const CARDBOARD = '#D29A5F';

export const PackingBoxSvg = ({ open = false, received = false }: { open?: boolean; received?: boolean }) => (
  <Svg width={102} height={78}>
    {open ? (
      <>
        <Path d="M12 24L0 8L34 10L40 24Z" fill="#E0B27C" />
        <Path d="M90 24L102 8L68 10L62 24Z" fill="#E0B27C" />
      </>
    ) : (
      <Rect x={8} y={16} width={86} height={12} rx={2} fill="#E0B27C" />
    )}
    <Rect x={12} y={24} width={78} height={52} rx={3} fill={open ? '#A8733F' : CARDBOARD} />
    <Rect x={46} y={24} width={10} height={52} fill="#EBCB9C" />
    <Rect x={60} y={46} width={24} height={20} rx={2} fill="#FFFFFF" />
    <Path
      d={received ? 'M65 56l5 5l9 -10' : 'M64 56h14m-5 -5l5 5l-5 5'}
      fill="none"
      stroke="#2E7D7A"
      strokeWidth={2.5}
    />
  </Svg>
);

export const PackingBoxFrontSvg = () => (
  <Svg width={102} height={78}>
    <Rect x={12} y={42} width={78} height={34} rx={3} fill={CARDBOARD} />
    <Rect x={46} y={42} width={10} height={34} fill="#EBCB9C" />
  </Svg>
);

export type Supply = 'bottle' | 'bag' | 'carton';

export function SupplySvg({ kind }: { kind: Supply }) {
  if (kind === 'bottle') {
    return (
      <Svg width={25} height={38}>
        <Rect x={9} width={7} height={8} rx={1} fill="#1D4ED8" />
        <Rect x={3} y={8} width={19} height={30} rx={5} fill="#3B82F6" />
        <Rect x={3} y={18} width={19} height={10} fill="#FFFFFF" />
      </Svg>
    );
  }
  if (kind === 'bag') {
    return (
      <Svg width={29} height={38}>
        <Path d="M9 0h11l-2 7c8 5 11 14 11 22c0 6 -4 9 -14.5 9S0 35 0 29C0 21 3 12 11 7z" fill="#8B5CF6" />
        <Rect x={10} y={6} width={9} height={3} fill="#EDE9FE" />
      </Svg>
    );
  }
  return (
    <Svg width={31} height={35}>
      <Rect y={6} width={31} height={29} rx={2} fill="#14B8A6" />
      <Path d="M0 6L7 0H24L31 6Z" fill="#5EEAD4" />
      <Rect x={8} y={16} width={15} height={9} rx={1} fill="#FFFFFF" />
    </Svg>
  );
}

export const DeliveryCartSvg = () => (
  <Svg width={78} height={52}>
    <Path d="M6 4v34" stroke="#B98208" strokeWidth={4} strokeLinecap="round" />
    <Rect x={4} y={34} width={70} height={6} rx={2} fill="#F5B82E" />
    <Wheel x={20} y={45} r={6} />
    <Wheel x={60} y={45} r={6} />
  </Svg>
);
