import { Redirect } from 'expo-router';

// Required here, so that builds for users leave it out.
const parts = __DEV__
  ? {
      Gallery: require('@/ui/gallery/Gallery').Gallery as typeof import('@/ui/gallery/Gallery').Gallery,
      LoaderSpecimens: require('@/apps/korvel/components/shell/loading/LoaderSpecimens')
        .LoaderSpecimens as typeof import('@/apps/korvel/components/shell/loading/LoaderSpecimens').LoaderSpecimens,
      ChartSpecimens: require('@/apps/korvel/components/charts/ChartSpecimens')
        .ChartSpecimens as typeof import('@/apps/korvel/components/charts/ChartSpecimens').ChartSpecimens,
      BoundFormSpecimens: require('@/apps/korvel/components/forms/BoundFormSpecimens')
        .BoundFormSpecimens as typeof import('@/apps/korvel/components/forms/BoundFormSpecimens').BoundFormSpecimens,
      RecordSpecimens: require('@/apps/korvel/components/lists/RecordSpecimens')
        .RecordSpecimens as typeof import('@/apps/korvel/components/lists/RecordSpecimens').RecordSpecimens,
      PrintingSpecimens: require('@/apps/korvel/components/printing/PrintingSpecimens')
        .PrintingSpecimens as typeof import('@/apps/korvel/components/printing/PrintingSpecimens').PrintingSpecimens,
      PosSpecimens: require('@/apps/korvel/components/pos/PosSpecimens')
        .PosSpecimens as typeof import('@/apps/korvel/components/pos/PosSpecimens').PosSpecimens,
    }
  : null;

export default function GalleryRoute() {
  if (!parts) return <Redirect href="/" />;
  return (
    <parts.Gallery>
      <parts.PosSpecimens />
      <parts.PrintingSpecimens />
      <parts.RecordSpecimens />
      <parts.ChartSpecimens />
      <parts.BoundFormSpecimens />
      <parts.LoaderSpecimens />
    </parts.Gallery>
  );
}
