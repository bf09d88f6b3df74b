export interface DateRangeExportToolbarProps {
  /** "YYYY-MM-DD" */
  from: string;
  to: string;
  onFromChange: (value: string) => void;
  onToChange: (value: string) => void;
  /** Without it there is no "Apply" button. */
  onApply?: () => void;
  applyDisabled?: boolean;
  onCsv: () => void;
  onPdf: () => void;
  fromLabel?: string;
  toLabel?: string;
  /** Offers the presets that lie ahead. */
  upcoming?: boolean;
}

export function DateRangeExportToolbar(_props: DateRangeExportToolbarProps) {
  return null;
}
