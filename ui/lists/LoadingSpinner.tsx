export interface LoadingSpinnerProps {
  label?: string;
  size?: 'sm' | 'md';
}

export function LoadingSpinner(_props: LoadingSpinnerProps) {
  return null;
}
