export const DEFAULT_TABLE_PAGE_SIZE = 20;

export interface TablePaginationProps {
  /** From 1. */
  page: number;
  totalItems: number;
  onPageChange: (page: number) => void;
  pageSize?: number;
}

export function TablePagination(_props: TablePaginationProps) {
  return null;
}
