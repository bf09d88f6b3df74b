export const SampleDataCard = () => null;
