export interface ExportMenuButtonProps {
  onCsv: () => void;
  onPdf: () => void;
  compact?: boolean;
}

export function ExportMenuButton(_props: ExportMenuButtonProps) {
  return null;
}
