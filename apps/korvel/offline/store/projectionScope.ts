/** Whose records a row of the state store is one of. */
export interface ProjectionScope {
  module: string;
  businessId: string;
  branchId: string;
  dataset: string;
}

const partsOf = ({ module, businessId, branchId, dataset }: ProjectionScope) => [
  module,
  businessId,
  branchId,
  dataset,
];

export const stateScopeKey = (scope: ProjectionScope): string =>
  partsOf(scope)
    .map((part) => encodeURIComponent(part ?? ''))
    .join(':');

/** Found in the scope key of every dataset of the branch and in no other: a colon never stands inside a part. */
export const branchPartOfScopeKey = ({
  businessId,
  branchId,
}: {
  businessId: string;
  branchId: string;
}): string => `:${encodeURIComponent(businessId)}:${encodeURIComponent(branchId)}:`;
