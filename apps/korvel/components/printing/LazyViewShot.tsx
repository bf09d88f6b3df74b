import { type ComponentProps, lazy, type ReactNode, type Ref, Suspense } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { loadViewShot } from '@/platform/paper/viewCapture';

/** Without a network its code may be out of reach. What it was to picture can be read all the same. */
const ViewShot = lazy(() =>
  loadViewShot().catch(() => ({
    default: View as unknown as Awaited<ReturnType<typeof loadViewShot>>['default'],
  })),
);

/** Answers the address of a picture of the content. */
export interface ViewCapture {
  capture?: () => Promise<string>;
}

export interface LazyViewShotProps {
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
  options?: ComponentProps<typeof ViewShot>['options'];
  /** Empty until the content can be captured. */
  ref?: Ref<ViewCapture>;
}

/** Content of which a screen wants a picture. It is there at once, whatever has to be loaded for that. */
export function LazyViewShot({ children, style, options, ref }: LazyViewShotProps) {
  return (
    <Suspense fallback={<View style={style}>{children}</View>}>
      <ViewShot ref={ref as never} options={options} style={style}>
        {children}
      </ViewShot>
    </Suspense>
  );
}
