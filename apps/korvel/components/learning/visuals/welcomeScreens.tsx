/*
 * Draws the first and the last picture of a lesson: a disc with a title under it, and a sun with a
 * tick that says the changes are saved. Both work from the width and height that MockScreen hands
 * them. The welcome picture keeps its sizes and only moves with the middle, while the success
 * picture also shrinks and changes its arrangement when there is little height.
 */
import { Circle, G, Line } from 'react-native-svg';
import { ink, MockScreen, SvgCheck, SvgText, type VisualProps } from './kit';

/**
 * Both texts are drawn on one line each as they come, with nothing here to wrap or shorten them.
 */
export interface WelcomeVisualProps extends VisualProps {
  label: string;
  subtitle: string;
}

/**
 * label and subtitle are taken out so that MockScreen gets only the props it shares with the other
 * visuals. At height 92 the middle is 26, the solid disc reaches down to 48, and the texts stand
 * at 66 and 82.
 */
export function WelcomeVisual({ label, subtitle, ...props }: WelcomeVisualProps) {
  // So high that the letters don't lie on the solid disc.
  const middle = (height: number) => height / 2 - 20;
  // The circles go from large to small, because later ones cover earlier ones: two faint rings
  // first, then the solid disc. The largest is cut at the top of a low picture, as its radius of
  // 52 is more than the 26 above the middle.
  return (
    <MockScreen {...props} tall={92} lit={({ width, height }) => [width / 2, middle(height)]}>
      {({ width, height }) => (
        <>
          {[
            [52, 0.08],
            [36, 0.14],
            [22, 1],
          ].map(([radius, opacity]) => (
            <Circle
              key={radius}
              cx={width / 2}
              cy={middle(height)}
              r={radius}
              fill={ink.brand}
              opacity={opacity}
            />
          ))}
          <SvgText
            x={width / 2}
            y={height / 2 + 20}
            fontSize={18}
            fontWeight="700"
            textAnchor="middle"
            fill={ink.brand}
          >
            {label}
          </SvgText>
          <SvgText x={width / 2} y={height / 2 + 36} fontSize={10} textAnchor="middle" fill={ink.muted}>
            {subtitle}
          </SvgText>
        </>
      )}
    </MockScreen>
  );
}

/**
 * The height isn't known beforehand here, so everything is worked out from what MockScreen gives.
 */
export function SuccessVisual(props: VisualProps) {
  return (
    <MockScreen {...props} tall={0}>
      {({ width, height }) => {
        // The sun with its two lines is 190 high. Where there is less, they stand beside it.
        const isLow = height < 150;
        // Shrinks to fit but never grows past 1. At height 100 the sun stands beside the words and
        // the scale is 100 / 164, about 0.61; at 171 it stands above them at 171 / 190 = 0.9.
        const scale = Math.min(1, height / (isLow ? 164 : 190));
        // Beside the words the sun moves 50 left of the middle to make room; above them it moves
        // up a little instead.
        const [x, y] = isLow ? [width / 2 - 50, height / 2] : [width / 2, height / 2 - 10 * scale];
        // The rays end at 72, so 82 to the right clears them, and 90 down leaves room for the
        // letters. Without textAnchor the words start at x; under the sun they are centred on it.
        const words = isLow
          ? { x: x + 82 * scale, y: y + 2 }
          : { x, y: y + 90 * scale, textAnchor: 'middle' as const };
        // Only the sun is inside the scaled group. The words stay outside, so they keep their
        // readable sizes of 16 and 9 however small the sun gets. The 12 rays are one upright line
        // turned by 30 degrees each, which closes the circle.
        return (
          <>
            <G transform={`translate(${x} ${y}) scale(${scale})`}>
              {Array.from({ length: 12 }, (_, ray) => (
                <Line
                  // biome-ignore lint/suspicious/noArrayIndexKey: the rays never move
                  key={ray}
                  y1={52}
                  y2={72}
                  stroke={ink.accent}
                  strokeWidth={2.5}
                  strokeLinecap="round"
                  transform={`rotate(${ray * 30})`}
                />
              ))}
              <Circle r={42} fill={ink.brand} />
              <SvgCheck cx={-2} cy={4} size={28} strokeWidth={4} />
            </G>
            <SvgText {...words} fontSize={16} fontWeight="700" fill={ink.brand}>
              Done!
            </SvgText>
            <SvgText {...words} y={words.y + 13} fontSize={9} fill={ink.muted}>
              Your changes are saved.
            </SvgText>
          </>
        );
      }}
    </MockScreen>
  );
}
