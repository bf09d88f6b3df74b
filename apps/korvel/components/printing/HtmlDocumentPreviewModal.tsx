export interface HtmlDocumentPreviewModalProps {
  visible: boolean;
  title: string;
  html: string;
  editable?: boolean;
  onClose: () => void;
}

// Stand-in: there is no document to show before there are any.
export function HtmlDocumentPreviewModal(_props: HtmlDocumentPreviewModalProps) {
  return null;
}
