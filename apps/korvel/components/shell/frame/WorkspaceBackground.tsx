import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import type { DisplayBackgroundOption } from '@/apps/korvel/services/settings/displayBackgrounds';

export interface WorkspaceBackgroundProps {
  option: DisplayBackgroundOption;
  width: number;
  height: number;
}

export function WorkspaceBackground({ option, width, height }: WorkspaceBackgroundProps) {
  const { id, kind, colors, contrastVeil } = option;
  const gradient = `workspace-${id.replace(/[^a-z\d-]/gi, '-')}${useId().replaceAll(':', '')}`;
  return (
    <View pointerEvents="none" aria-hidden style={StyleSheet.absoluteFill}>
      <Svg width={width} height={height}>
        {kind === 'gradient' ? (
          <Defs>
            <LinearGradient id={gradient} x1="0%" y1="0%" x2="100%" y2="100%">
              {colors.map((color, place) => (
                <Stop
                  key={color}
                  offset={colors.length > 1 ? place / (colors.length - 1) : 0}
                  stopColor={color}
                />
              ))}
            </LinearGradient>
          </Defs>
        ) : null}
        <Rect width={width} height={height} fill={kind === 'gradient' ? `url(#${gradient})` : colors[0]} />
        <Rect width={width} height={height} fill={contrastVeil} />
      </Svg>
    </View>
  );
}
